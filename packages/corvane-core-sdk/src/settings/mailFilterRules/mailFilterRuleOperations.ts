/*
 * Saves, removes, enables and runs mail filter rules, and sends forward targets their confirmation
 * request. Saving, removing and enabling also publish an event, from which
 * MailFilterRuleListReactiveModel updates its list. Saving is the most involved path: saveListItem
 * gets a way to identify a rule, to find it among the stored ones and to write it, and the id it
 * returns completes the event.
 */
import type { EitherResult } from 'corvane-err-utils';
import { type CreationForm, CreationGuard } from '../../base/CreationGuard.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';
import { saveListItem } from '../saveListItem.ts';
import type { MailFilterRule } from './MailFilterRule.ts';
import {
  convertRpcMailFilterRuleToMailFilterRule,
  convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams,
} from './mailFilterRuleWire.ts';

/**
 * One guard for the whole module, so all saves share it, whichever deps they come with.
 */
const creations = new CreationGuard<MailFilterRule>();

/**
 * Gives rules a comparable text by way of the wire format. The id is set to undefined, which
 * JSON.stringify omits, so a new rule can equal its stored copy.
 */
const describeRule = (rule: MailFilterRule) =>
  JSON.stringify(
    convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams({ ...rule, id: undefined }),
  );

/**
 * Looks for a stored rule with the same content. If the given rule has an id, that must match too;
 * otherwise the last match in the list counts, and no match gives undefined.
 */
async function findRuleLike({ requestClient }: SettingsDeps, rule: MailFilterRule) {
  const response = await requestClient.request('SettingsGetMailFilterRules', {});
  return response.applyOnOk(({ filters = [] }) => {
    const found = filters
      .map(convertRpcMailFilterRuleToMailFilterRule)
      .findLast(
        (stored) =>
          (!rule.id || stored.id === rule.id) && describeRule(stored) === describeRule(rule),
      );
    return found?.id ? { id: found.id } : undefined;
  });
}

/** Creates a rule without an id, and replaces one that has an id. */
export async function saveMailFilterRule(
  deps: SettingsDeps,
  rule: MailFilterRule,
  form?: CreationForm,
): Promise<EitherResult<{ id: string }>> {
  const saved = await saveListItem(deps, rule, {
    creations,
    form,
    // The name stands apart from the content, which is described with a blank name, so two rules
    // that differ only in name share the second part.
    identify: (sent) => [sent.name, describeRule({ ...sent, name: '' })],
    find: (sent) => findRuleLike(deps, sent),
    async write(sent) {
      // The service takes the whole rule as one JSON string, not as separate fields.
      const requestJson = JSON.stringify(
        convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams(sent),
      );
      const response = await deps.requestClient.request('SettingsSaveMailFilterRule', {
        requestJson,
      });
      return response.applyOnOk(({ filter }) => ({ id: filter.filterId }));
    },
  });
  if (saved.isOk()) {
    const { id } = saved.value;
    // The event combines the rule as submitted with the id from the service, since a new rule had
    // none. It is not sent if saving failed.
    deps.globalEventBus.emit('MailFilterRuleAddOrUpdate', { rule: { ...rule, id } });
  }
  return saved;
}

export function removeMailFilterRules(deps: SettingsDeps, ids: readonly string[]) {
  // Despite its singular name, the field takes a JSON array: removing a and b sends ["a","b"].
  const filterId = JSON.stringify(ids);
  const write = deps.requestClient.request('SettingsRemoveMailFilterRule', { filterId });
  return announce(deps, write, 'MailFilterRulesRemove', { ids });
}

export function updateMailFilterRuleEnableStatus(
  deps: SettingsDeps,
  { id, enabled }: { id: string; enabled: boolean },
) {
  // One object serves as both request and event, so the list applies exactly what was sent.
  const change = { filterId: id, enabled };
  const write = deps.requestClient.request('SettingsUpdateMailFilterRuleStatus', change);
  return announce(deps, write, 'MailFilterRuleStatusUpdate', change);
}

/** Sends a forward target of a saved rule the request to confirm. */
export async function sendMailFilterAutoForwardApply(
  { requestClient }: SettingsDeps,
  target: { filterId: string; email: string },
) {
  return withoutValue(await requestClient.request('SettingsApplyMailFilterForward', target));
}

/** Runs rules of either generation over the mail that is already in some folders. */
export async function executeMailFilterRules(
  { requestClient }: SettingsDeps,
  { ruleIds, folderIds }: { ruleIds: readonly string[]; folderIds: readonly string[] },
) {
  // Both id lists travel as JSON strings.
  return withoutValue(
    await requestClient.request('SettingsExecuteMailFilterRules', {
      ruleIds: JSON.stringify(ruleIds),
      folderIds: JSON.stringify(folderIds),
    }),
  );
}
