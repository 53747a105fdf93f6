/*
 * Serves two formats of mail rule, filter rules and message rules, each with its own stored list,
 * through shared helpers for finding, saving, moving and checking. A save builds the new list,
 * lets admit check the rule and request consent from new forward targets, and writes the list
 * last. Filter rules are converted with toMessageRule for that check. Consent is looked up afresh
 * when rules are listed. Running rules on folders validates the whole request first and then
 * applies the chosen rules to one mail after another.
 */
import { randomUUID } from 'node:crypto';
import type { UserMessageRule } from 'corvane-request-routes';
import { z } from 'zod';
import { applyRules } from '../../delivery/applyRules.ts';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { changeOrRefuse, findOrRefuse } from '../../settings/findOrRefuse.ts';
import { hasConsented, requestConsent } from '../../settings/forwardConsent.ts';
import {
  filterRules,
  messageRules,
  readRules,
  type StoredFilterRule,
  toMessageRule,
} from '../../settings/rules.ts';
import { requireFolder } from '../findFolder.ts';
import { type Call, flag, type Handlers, handler, jsonText } from '../Handler.ts';
import { filterRule, messageRule } from './ruleSchemas.ts';
import { writeHandler } from './writeHandler.ts';

const write = writeHandler('RULE_CHANGED');

const id = z.string();
/**
 * An empty list is refused, so a request to delete or run rules has to name at least one.
 */
const ids = z.array(id).min(1);
const direction = z.enum(['UP', 'DOWN']);

/**
 * Message rules carry their key in id and filter rules in filterId; this test lets the helpers
 * below work on both.
 */
const hasId = (wanted: string) => (rule: StoredFilterRule | UserMessageRule) =>
  ('id' in rule ? rule.id : rule.filterId) === wanted;

/**
 * Takes the id the client sent, not the one generated for a new rule. With an id the rule is
 * replaced, and an unknown id is left to changeOrRefuse to refuse; without one the rule goes to
 * the end of the list.
 */
function save<Rule extends StoredFilterRule | UserMessageRule>(
  rules: Rule[],
  previousId: string | undefined,
  rule: Rule,
): Rule[] {
  return previousId
    ? changeOrRefuse<Rule>(rules, hasId(previousId), 'rule', () => rule)
    : [...rules, rule];
}

function move<Rule extends StoredFilterRule | UserMessageRule>(
  rules: Rule[],
  ruleId: string,
  way: 'UP' | 'DOWN',
): Rule[] {
  const rule = findOrRefuse<Rule>(rules, hasId(ruleId), 'rule');
  // The place is counted in the list before removal and used after it. In [A, B, C], moving B down
  // gives place 2, and inserting at 2 in [A, C] yields [A, C, B]. Moving C down gives 3, which
  // toSpliced clamps to the end, so C stays. Without Math.max, moving A up would insert at -1,
  // which counts from the end and yields [B, A, C].
  const place = Math.max(0, rules.indexOf(rule) + (way === 'UP' ? -1 : 1));
  return rules.filter((other) => other !== rule).toSpliced(place, 0, rule);
}

/**
 * Accepts undefined so that a rule not stored yet simply has no earlier targets.
 */
const targetsOf = (rule: UserMessageRule | undefined) =>
  (rule?.actions.autoForwardTo ?? []).map(({ forwardTo }) => forwardTo);

/** Checks a rule that is about to be stored, and requests the consent of its new forward targets. */
function admit(call: Call, rule: UserMessageRule): void {
  const { moveToFolder, permanentDelete, markAsRead, autoReply } = rule.actions;
  if (moveToFolder) requireFolder(call.mailbox, moveToFolder);
  // Mail being sent allows fewer actions than incoming mail, so these three are refused before
  // anything is stored.
  if (rule.flowStage === 'OUTBOUND' && (permanentDelete || markAsRead || autoReply)) {
    throw new ServiceRefusal(
      'rule.unsupportedAction',
      'A rule for sent mail cannot delete, mark as read or reply.',
    );
  }
  // Reads the stored version of the rule, so admit has to run before the new list is written;
  // afterwards every target would count as an earlier one.
  const earlier = targetsOf(readRules(call.mailbox).find(hasId(rule.id)));
  // If the stored rule forwards to A and the new one to A and B, only B is asked for consent.
  for (const email of targetsOf(rule))
    if (!earlier.includes(email)) requestConsent(call, call.mailbox, email);
}

/**
 * Repeats the consent request for either rule format. The address must already be a target of that
 * rule, so this can't be used to write to an arbitrary address.
 */
function remindTarget(call: Call, ruleId: string, email: string) {
  const rule = findOrRefuse(readRules(call.mailbox), hasId(ruleId), 'rule');
  findOrRefuse(targetsOf(rule), (target) => target === email, 'forwarding address');
  requestConsent(call, call.mailbox, email);
  return {};
}

function withTargetStatus(mailbox: Mailbox, rule: UserMessageRule): UserMessageRule {
  // The status is worked out for the response and isn't part of what a save stores, so it follows
  // the consent without the rule being rewritten.
  const autoForwardTo = rule.actions.autoForwardTo?.map(({ forwardTo }) => ({
    forwardTo,
    activeStatus: hasConsented(mailbox, forwardTo) ? ('ACTIVE' as const) : ('PENDING' as const),
  }));
  return { ...rule, actions: { ...rule.actions, autoForwardTo } };
}

export const ruleHandlers: Handlers = {
  SettingsGetMailFilterRules: handler({}, (_, { mailbox }) => ({
    filters: filterRules.read(mailbox).map((rule) => {
      // Overrides the verified flag that came with the saved rule; the recorded consent decides,
      // not the client's value.
      const forward = rule.actions.forward?.map((target) => ({
        ...target,
        verified: hasConsented(mailbox, target.email) ? ('1' as const) : ('0' as const),
      }));
      return { ...rule, actions: { ...rule.actions, forward } };
    }),
  })),

  SettingsSaveMailFilterRule: write(
    'Save a mail rule',
    { requestJson: jsonText(filterRule) },
    ({ requestJson }, call) => {
      const filter = { ...requestJson, filterId: requestJson.filterId ?? randomUUID() };
      // save only builds a new list here. An unknown id therefore fails before admit requests any
      // consent, and a rule that admit refuses is not written.
      const rules = save(filterRules.read(call.mailbox), requestJson.filterId, filter);
      admit(call, toMessageRule(filter));
      filterRules.write(call.mailbox, rules);
      // Returns the stored filter so that the client learns the generated filterId of a new rule.
      return { filter };
    },
  ),

  SettingsRemoveMailFilterRule: write(
    'Delete mail rules',
    { filterId: jsonText(ids) },
    ({ filterId: removed }, { mailbox }) =>
      filterRules.update(mailbox, (rules) =>
        rules.filter(({ filterId }) => !removed.includes(filterId)),
      ),
  ),

  SettingsUpdateMailFilterRuleStatus: write(
    'Switch a mail rule',
    { filterId: id, enabled: flag },
    ({ filterId, enabled }, { mailbox }) =>
      filterRules.update(mailbox, (rules) =>
        changeOrRefuse<StoredFilterRule>(rules, hasId(filterId), 'rule', (rule) => ({
          ...rule,
          enabled: enabled ? '1' : '0',
        })),
      ),
  ),

  SettingsMoveMailFilterRule: write(
    'Reorder mail rules',
    { filterId: id, direction: z.enum(['up', 'down']) },
    ({ filterId, direction }, { mailbox }) =>
      filterRules.update(mailbox, (rules) =>
        move(rules, filterId, direction === 'up' ? 'UP' : 'DOWN'),
      ),
  ),

  SettingsApplyMailFilterForward: handler(
    { filterId: id, email: z.email() },
    ({ filterId, email }, call) => remindTarget(call, filterId, email),
  ),

  SettingsGetUserMessageRules: handler({}, (_, { mailbox }) => ({
    rules: messageRules.read(mailbox).map((rule) => withTargetStatus(mailbox, rule)),
  })),

  SettingsSaveUserMessageRule: write(
    'Save a mail rule',
    { rule: messageRule },
    ({ rule: draft }, call) => {
      const rule = { ...draft, id: draft.id ?? randomUUID() };
      // Keeps the same order as for filter rules: build the list, admit the rule, then write.
      const rules = save(messageRules.read(call.mailbox), draft.id, rule);
      admit(call, rule);
      messageRules.write(call.mailbox, rules);
      return { rule: withTargetStatus(call.mailbox, rule) };
    },
  ),

  SettingsRemoveUserMessageRules: write(
    'Delete mail rules',
    { ruleIds: ids },
    ({ ruleIds }, { mailbox }) =>
      messageRules.update(mailbox, (rules) => rules.filter((rule) => !ruleIds.includes(rule.id))),
  ),

  SettingsSwitchUserMessageRule: write(
    'Switch a mail rule',
    { ruleId: id, on: flag },
    ({ ruleId, on }, { mailbox }) =>
      messageRules.update(mailbox, (rules) =>
        changeOrRefuse<UserMessageRule>(rules, hasId(ruleId), 'rule', (rule) => ({
          ...rule,
          isEnabled: on,
        })),
      ),
  ),

  SettingsMoveUserMessageRule: write(
    'Reorder mail rules',
    { ruleId: id, direction },
    ({ ruleId, direction }, { mailbox }) =>
      messageRules.update(mailbox, (rules) => move(rules, ruleId, direction)),
  ),

  SettingsSendUserMessageRuleForwardVerifyMail: handler(
    { ruleId: id, email: z.email() },
    ({ ruleId, email }, call) => remindTarget(call, ruleId, email),
  ),

  /** Files, marks and deletes. Stored mail is never forwarded or replied to. */
  SettingsExecuteMailFilterRules: write(
    'Run mail rules on folders',
    { ruleIds: jsonText(ids), folderIds: jsonText(ids) },
    ({ ruleIds, folderIds }, { mailbox, postOffice }) => {
      const { mails } = mailbox;
      const all = readRules(mailbox);
      // All rules and folders are checked before the first mail is touched, so a request with one
      // unknown id changes nothing.
      for (const ruleId of ruleIds) findOrRefuse(all, hasId(ruleId), 'rule');
      for (const folderId of folderIds) requireFolder(mailbox, folderId);
      // Filtering the full list keeps the order of readRules, whatever order the client sent: for
      // stored rules [A, B], a request for [B, A] still runs A first.
      const rules = all.filter((rule) => ruleIds.includes(rule.id));
      // The list of mails is complete before the loop starts, so a mail moved into a folder that
      // is also selected isn't picked up again there.
      for (const mail of folderIds.flatMap((folderId) => mails.list({ folderId }))) {
        const whole = { ...mail, body: mails.bodyOf(mail) };
        const { isDeleted, isRead, tagIds, folderId } = applyRules(
          mailbox,
          rules,
          whole,
          postOffice.mainAddressOf,
        );
        // A deleted mail must skip the steps below, which would mark and move something already
        // removed.
        if (isDeleted) {
          mails.remove([mail]);
          continue;
        }
        // Marks only when the rules changed the read state or produced tags, which are added to
        // those the mail has.
        if (isRead !== mail.isRead || tagIds.length > 0)
          mails.mark([mail], { isRead, addTagIds: tagIds });
        mails.move([mail], folderId);
      }
    },
  ),
};
