import { type EitherResult, ok } from 'corvane-err-utils';
import { CreationGuard } from '../../base/CreationGuard.ts';
import { removeDespiteLoss, resendIfLost } from '../../base/resendIfLost.ts';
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

async function findRuleLike({ requestClient }: SettingsDeps, rule: MailFilterRule) {
  const response = await requestClient.request('SettingsGetMailFilterRules', {});
  return response.applyOnOk(
    ({ filters = [] }) =>
      filters
        .map(convertRpcMailFilterRuleToMailFilterRule)
        .findLast((stored) => describeRule(stored) === describeRule(rule))?.id,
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
  const result = await deps.requestClient.request('SettingsSaveMailFilterRule', {
    requestJson: JSON.stringify(convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams(rule)),
  });
  if (result.isErr()) return result;
  const id = result.value.filter.filterId;
  deps.globalEventBus.emit('MailFilterRuleAddOrUpdate', { rule: { ...rule, id } });
  return ok({ id });
}

export function removeMailFilterRules(deps: SettingsDeps, ids: readonly string[]) {
  const filterId = JSON.stringify(ids);
  const write = removeDespiteLoss(() =>
    deps.requestClient.request('SettingsRemoveMailFilterRule', { filterId }),
  );
  return announce(deps, write, 'MailFilterRulesRemove', { ids });
}

export function updateMailFilterRuleEnableStatus(
  deps: SettingsDeps,
  { id, enabled }: { id: string; enabled: boolean },
) {
  const change = { filterId: id, enabled };
  const write = resendIfLost(() =>
    deps.requestClient.request('SettingsUpdateMailFilterRuleStatus', change),
  );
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
    await resendIfLost(() =>
      requestClient.request('SettingsExecuteMailFilterRules', {
        ruleIds: JSON.stringify(ruleIds),
        folderIds: JSON.stringify(folderIds),
      }),
    ),
  );
}
