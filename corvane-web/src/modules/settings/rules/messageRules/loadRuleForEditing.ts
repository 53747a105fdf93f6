import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { UserMessageRule } from 'corvane-request-routes';
import type { CoreSDK } from '#web/hooks/index.ts';
import {
  convertUserMessageRuleToFormValues,
  getUserMessageRulePrimaryConditionGroup,
  type UserMessageRuleFormValues,
} from './formValues.ts';

export type EditedRule = { stored?: UserMessageRule; values: UserMessageRuleFormValues };

/** A department whose name cannot be loaded stays in the rule, without a name. */
async function loadDepartmentNames({ peopleSDK }: CoreSDK, rule: UserMessageRule) {
  const conditions = getUserMessageRulePrimaryConditionGroup(rule)?.conditions ?? [];
  const ids = conditions.flatMap(({ senderDepartmentIds = [] }) => senderDepartmentIds);
  const loaded = ids.length > 0 ? await peopleSDK.getDepartmentInfoByIds(ids) : undefined;
  const departments = loaded?.isOk() ? loaded.value.departments : [];
  return new Map(departments.map(({ id, name }) => [id, name]));
}

/** Fetches the rule anew: another client may have changed it, or a target confirmed. */
export async function loadRuleForEditing(
  sdk: CoreSDK,
  ruleId: string,
): Promise<EitherResult<EditedRule>> {
  const model = sdk.settingsSDK.getUserMessageRuleListRM();
  await model.reload({ isSilence: true });
  const { rules, error } = model.value;
  if (error) return err(error);
  const stored = rules.find(({ id }) => id === ruleId);
  if (!stored) {
    return err({ code: GlobalErrCode.USER_MESSAGE_RULE_NOT_FOUND, reason: 'the rule was deleted' });
  }
  const departmentNames = await loadDepartmentNames(sdk, stored);
  return convertUserMessageRuleToFormValues(stored, departmentNames).applyOnOk((values) => ({
    stored,
    values,
  }));
}
