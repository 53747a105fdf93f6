import { type EitherResult, ok } from 'corvane-err-utils';
import type { UserMessageRule, UserMessageRuleDraft } from 'corvane-request-routes';
import { confirmIfLost } from 'corvane-utils';
import { CreationGuard } from '../../base/CreationGuard.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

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

/** Looks for any other rule like a new one, and for a saved one under its own id. */
async function findRuleLike({ requestClient }: SettingsDeps, draft: UserMessageRuleDraft) {
  const response = await requestClient.request('SettingsGetUserMessageRules', {});
  const isSame = ({ id, isEnabled }: UserMessageRule) =>
    !draft.id || (id === draft.id && isEnabled === draft.isEnabled);
  return response.applyOnOk(({ rules = [] }) =>
    rules.findLast((stored) => isSame(stored) && describe(stored) === describe(draft)),
  );
}

/** Resolves to the rule as the service stored it, with the state of its forward targets. */
export function saveUserMessageRule(
  deps: SettingsDeps,
  draft: UserMessageRuleDraft,
  { formId }: { formId?: string } = {},
): Promise<EitherResult<UserMessageRule>> {
  if (draft.id) return writeRule(deps, draft);
  return creations.create(deps.globalEventBus, {
    content: JSON.stringify(draft),
    formId,
    sent: draft,
    find: async (earlier) => (await findRuleLike(deps, earlier)).applyOnOk((rule) => rule?.id),
    save: (id) => writeRule(deps, { ...draft, id }),
  });
}

async function writeRule(
  deps: SettingsDeps,
  draft: UserMessageRuleDraft,
): Promise<EitherResult<UserMessageRule>> {
  // A second copy could ask the forward targets for their consent once more.
  const result = await confirmIfLost(
    () => deps.requestClient.request('SettingsSaveUserMessageRule', { rule: draft }),
    async () =>
      draft.id
        ? (await findRuleLike(deps, draft)).applyOnOk((rule) => rule && { rule })
        : ok(undefined),
  );
  if (result.isErr()) return result;
  const { rule } = result.value;
  deps.globalEventBus.emit('UserMessageRuleAddOrUpdate', { rule });
  return ok(rule);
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
