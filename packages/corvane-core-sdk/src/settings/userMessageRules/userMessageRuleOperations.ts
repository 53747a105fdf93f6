import type { EitherResult } from 'corvane-err-utils';
import type { UserMessageRule, UserMessageRuleDraft } from 'corvane-request-routes';
import { type CreationForm, CreationGuard } from '../../base/CreationGuard.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';
import { saveListItem } from '../saveListItem.ts';

const creations = new CreationGuard<UserMessageRuleDraft>();

/**
 * Without what the service adds to a rule, or only needs to save it. Another one can have the same name
 * and conditions.
 */
function describe({ displayName, flowStage, matchExpression, actions }: UserMessageRuleDraft) {
  const { autoForwardTo = [], checkForwardPermission: _, ...others } = actions;
  const targets = autoForwardTo.map(({ forwardTo }) => forwardTo);
  const chosen = Object.entries(others).filter(([, value]) => [value].flat().some(Boolean));
  return JSON.stringify([displayName, flowStage, matchExpression, targets, chosen.sort()]);
}

async function findRuleLike({ requestClient }: SettingsDeps, draft: UserMessageRuleDraft) {
  const response = await requestClient.request('SettingsGetUserMessageRules', {});
  const isSame = ({ id, isEnabled }: UserMessageRule) =>
    !draft.id || (id === draft.id && isEnabled === draft.isEnabled);
  return response.applyOnOk(({ rules = [] }) =>
    rules.findLast((stored) => isSame(stored) && describe(stored) === describe(draft)),
  );
}

/** Resolves to the rule as the service stored it, with the state of its forward targets. */
export async function saveUserMessageRule(
  deps: SettingsDeps,
  draft: UserMessageRuleDraft,
  form?: CreationForm,
): Promise<EitherResult<UserMessageRule>> {
  const saved = await saveListItem(deps, draft, {
    creations,
    form,
    identify: (sent) => [sent.displayName, describe({ ...sent, displayName: '' })],
    find: (sent) => findRuleLike(deps, sent),
    write: async (rule) =>
      (await deps.requestClient.request('SettingsSaveUserMessageRule', { rule })).applyOnOk(
        (response) => response.rule,
      ),
  });
  if (saved.isOk()) deps.globalEventBus.emit('UserMessageRuleAddOrUpdate', { rule: saved.value });
  return saved;
}

export function removeUserMessageRules(deps: SettingsDeps, ruleIds: readonly string[]) {
  const write = deps.requestClient.request('SettingsRemoveUserMessageRules', { ruleIds });
  return announce(deps, write, 'UserMessageRulesRemove', { ruleIds });
}

export function switchUserMessageRule(deps: SettingsDeps, ruleId: string, on: boolean) {
  const write = deps.requestClient.request('SettingsSwitchUserMessageRule', { ruleId, on });
  return announce(deps, write, 'UserMessageRuleStatusUpdate', { ruleId, isEnabled: on });
}

export async function sendUserMessageRuleForwardVerifyMail(
  { requestClient }: SettingsDeps,
  ruleId: string,
  email: string,
) {
  return withoutValue(
    await requestClient.request('SettingsSendUserMessageRuleForwardVerifyMail', { ruleId, email }),
  );
}
