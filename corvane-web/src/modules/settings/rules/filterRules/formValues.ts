/*
 * Defines the shape in which a mail filter rule is edited and converts a stored rule to it.
 * Optional stored fields become parts with a switch and a value, so each input has something to
 * work on even where the rule has nothing. Converting a partial rule leaves missing sections
 * undefined, and `completeFormValues` fills them afterwards.
 */
import type { MailFilterActions, MailFilterConditions, MailFilterRule } from 'corvane-core-sdk';
import { SystemFlagIds, SystemTagIds } from 'corvane-core-sdk/constants';
import type { RuleDepartment } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import { type SizeRange, withoutBlanks } from '../ruleValues.ts';

/** An optional part of a rule. It keeps its value while it is switched off. */
export type Switchable<Value> = { enabled: boolean; value: Value };

type StoredCondition = NonNullable<MailFilterConditions['from']>;

export type ConditionOperation = StoredCondition['operation'];

/** The operation decides which of the other fields count. */
export interface AddressConditionValue {
  operation: ConditionOperation;
  mailBoxes: Person[];
  keywords: string[];
  mainAccountSensitive: boolean;
  caseSensitive: boolean;
  departmentList: RuleDepartment[];
}

export interface ConditionFormValues {
  from: Switchable<AddressConditionValue>;
  to: Switchable<AddressConditionValue>;
  subject: Switchable<AddressConditionValue>;
  size: Switchable<SizeRange>;
  withAttachments: Switchable<boolean>;
}

export interface ForwardItem {
  /**
   * Identifies the item while it has no recipient yet or while its recipient changes.
   */
  key: string;
  recipient?: Person;
  verified: boolean;
  canVerifyManually: boolean;
}

export interface ActionFormValues {
  disableOtherRule: boolean;
  autoReply: Switchable<string | undefined>;
  deletePermanently: boolean;
  folderToSave: Switchable<string | undefined>;
  /** Only the user's own tags. */
  tagsToSet: Switchable<string[]>;
  autoForward: Switchable<ForwardItem[]>;
  markAsRead: boolean;
  markAsImportant: boolean;
  markAsFollowUp: boolean;
}

export interface MailFilterRuleFormValues {
  name?: string;
  enabled?: boolean;
  conditions?: ConditionFormValues;
  actions?: ActionFormValues;
}

/**
 * The detail dialog looks up its operator text here by operation, so a new operation needs an
 * entry.
 */
export const conditionOperationI18nKeyMap = {
  equal: 'setting.mailSetting.mailFilterRule.detail.include.contacts',
  nequal: 'setting.mailSetting.mailFilterRule.detail.exclude.contacts',
  include: 'setting.mailSetting.mailFilterRule.detail.include.keywords',
  exclude: 'setting.mailSetting.mailFilterRule.detail.exclude.keywords',
  include_department: 'setting.mailSetting.mailFilterRule.detail.inDepartment',
} as const;

/**
 * `Gale;ice` becomes `Gale` and `ice`; blank pieces between semicolons are dropped.
 */
export const splitKeywords = (keyword: string) => withoutBlanks(keyword.split(';'));

/**
 * Random and not derived from the address, so converting the same rule twice gives different keys.
 * Compare items by recipient, not by key.
 */
export const createForwardKey = () => Math.random().toFixed(10);

/**
 * A condition that exists is switched on. The default operation matters where none is stored, and
 * is what the user sees on first ticking the box.
 */
function toAddressCondition(
  condition: StoredCondition | undefined,
  defaultOperation: ConditionOperation,
): Switchable<AddressConditionValue> {
  // The fields present depend on the operation. Widening to a partial type lets all of them be
  // read without a switch, and the ones missing get empty defaults.
  const stored: Partial<AddressConditionValue & { keyword: string }> = condition ?? {};
  return {
    enabled: condition !== undefined,
    value: {
      operation: stored.operation ?? defaultOperation,
      mailBoxes: stored.mailBoxes ?? [],
      keywords: splitKeywords(stored.keyword ?? ''),
      mainAccountSensitive: stored.mainAccountSensitive ?? false,
      caseSensitive: stored.caseSensitive ?? false,
      departmentList: stored.departmentList ?? [],
    },
  };
}

/**
 * Presence decides the switch, not the value: a stored `withAttachments` of false gives `enabled`
 * true with value false, while undefined gives false for both. A size minimum of 0 is likewise
 * kept.
 */
function toConditionFormValues(conditions: MailFilterConditions): ConditionFormValues {
  const { from, to, subject, size, withAttachments } = conditions;
  return {
    from: toAddressCondition(from, 'equal'),
    to: toAddressCondition(to, 'equal'),
    subject: toAddressCondition(subject, 'include'),
    size: { enabled: size !== undefined, value: { min: size?.min, max: size?.max } },
    withAttachments: { enabled: withAttachments !== undefined, value: withAttachments ?? false },
  };
}

export const convertMailFilterConditionsToFormConditions = (conditions?: MailFilterConditions) =>
  conditions && toConditionFormValues(conditions);

export function convertMailFilterActionsToFormActions(
  actions: MailFilterActions,
): ActionFormValues {
  // Presence is judged differently below: an empty folder id counts as no folder, while an empty
  // reply text still switches the reply on. A forward target without a `verified` field counts as
  // unverified and can be verified manually.
  const { setTags, autoReplyContent, targetFolderToSave, autoForwardTargets = [] } = actions;
  const { important } = SystemTagIds;
  const { followUp } = SystemFlagIds;
  // Important and follow-up are stored among the tags but edited as check boxes of their own. With
  // important and tag `11` stored, `markAsImportant` is true and `tagsToSet` holds just `11`;
  // leaving important in would present it twice.
  const ownTags = setTags.filter((id) => id !== important && id !== followUp);
  return {
    disableOtherRule: actions.disableOtherRule ?? false,
    deletePermanently: actions.deletePermanently ?? false,
    markAsRead: actions.markAsRead ?? false,
    markAsImportant: setTags.includes(important),
    markAsFollowUp: setTags.includes(followUp),
    tagsToSet: { enabled: ownTags.length > 0, value: ownTags },
    autoReply: { enabled: autoReplyContent !== undefined, value: autoReplyContent?.trim() },
    folderToSave: { enabled: Boolean(targetFolderToSave), value: targetFolderToSave },
    autoForward: {
      enabled: autoForwardTargets.length > 0,
      value: autoForwardTargets.map(({ email, name, verified = false }) => ({
        key: createForwardKey(),
        recipient: { email, name },
        verified,
        canVerifyManually: !verified,
      })),
    },
  };
}

export function convertMailFilterRuleToFormValues(
  rule: Partial<MailFilterRule>,
): MailFilterRuleFormValues {
  return {
    name: rule.name,
    enabled: rule.enabled,
    conditions: convertMailFilterConditionsToFormConditions(rule.conditions),
    actions: rule.actions && convertMailFilterActionsToFormActions(rule.actions),
  };
}

/** Fills in what a new or partial rule lacks. */
export function completeFormValues({
  name = '',
  enabled = true,
  conditions = toConditionFormValues({}),
  actions = convertMailFilterActionsToFormActions({ setTags: [] }),
}: MailFilterRuleFormValues): Required<MailFilterRuleFormValues> {
  // The defaults replace undefined alone, so a stored `enabled` of false survives. They are built
  // anew at each call, so two forms never share a default object.
  return { name, enabled, conditions, actions };
}
