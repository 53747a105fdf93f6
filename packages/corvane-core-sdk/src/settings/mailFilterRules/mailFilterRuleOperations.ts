import { type EitherResult, ok } from 'corvane-err-utils';
import { confirmIfLost } from 'corvane-utils';
import { CreationGuard } from '../../base/CreationGuard.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';
import type { MailFilterRule } from './MailFilterRule.ts';
import {
  convertRpcMailFilterRuleToMailFilterRule,
  convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams,
} from './mailFilterRuleWire.ts';

const creations = new CreationGuard<MailFilterRule>();

const describeRule = (rule: MailFilterRule) =>
  JSON.stringify(
    convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams({ ...rule, id: undefined }),
  );

/** Looks for any other rule like a new one, and for a saved one under its own id. */
async function findRuleLike({ requestClient }: SettingsDeps, rule: MailFilterRule) {
  const response = await requestClient.request('SettingsGetMailFilterRules', {});
  return response.applyOnOk(
    ({ filters = [] }) =>
      filters
        .map(convertRpcMailFilterRuleToMailFilterRule)
        .findLast(
          (stored) =>
            (!rule.id || stored.id === rule.id) && describeRule(stored) === describeRule(rule),
        )?.id,
  );
}

/** Creates a rule without an id, and replaces one that has an id. */
export function saveMailFilterRule(
  deps: SettingsDeps,
  rule: MailFilterRule,
  { formId }: { formId?: string } = {},
): Promise<EitherResult<{ id: string }>> {
  if (rule.id) return writeRule(deps, rule);
  return creations.create(deps.globalEventBus, {
    content: JSON.stringify(rule),
    formId,
    sent: rule,
    find: (earlier) => findRuleLike(deps, earlier),
    save: (id) => writeRule(deps, { ...rule, id }),
  });
}

async function writeRule(
  deps: SettingsDeps,
  rule: MailFilterRule,
): Promise<EitherResult<{ id: string }>> {
  const requestJson = JSON.stringify(
    convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams(rule),
  );
  // A second copy could ask the forward targets for their consent once more.
  const result = await confirmIfLost(
    () => deps.requestClient.request('SettingsSaveMailFilterRule', { requestJson }),
    async () =>
      rule.id
        ? (await findRuleLike(deps, rule)).applyOnOk((id) =>
            id ? { filter: { filterId: id } } : undefined,
          )
        : ok(undefined),
  );
  if (result.isErr()) return result;
  const id = result.value.filter.filterId;
  deps.globalEventBus.emit('MailFilterRuleAddOrUpdate', { rule: { ...rule, id } });
  return ok({ id });
}

export function removeMailFilterRules(deps: SettingsDeps, ids: readonly string[]) {
  const filterId = JSON.stringify(ids);
  const write = deps.requestClient.request('SettingsRemoveMailFilterRule', { filterId });
  return announce(deps, write, 'MailFilterRulesRemove', { ids });
}

export function updateMailFilterRuleEnableStatus(
  deps: SettingsDeps,
  { id, enabled }: { id: string; enabled: boolean },
) {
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
  return withoutValue(
    await requestClient.request('SettingsExecuteMailFilterRules', {
      ruleIds: JSON.stringify(ruleIds),
      folderIds: JSON.stringify(folderIds),
    }),
  );
}
