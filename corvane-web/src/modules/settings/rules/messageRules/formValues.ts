import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { RuleFlowStage } from 'corvane-interface';
import type { UserMessageRule, UserMessageRuleDraft } from 'corvane-request-routes';
import {
  type ActionItem,
  convertActionFormItemsToRequestActions,
  convertUserMessageRuleActionsToFormValues,
  createDefaultActionFormItem,
} from './actionItems.ts';
import {
  type ConditionItem,
  convertConditionFormItemToRequestCondition,
  convertConditionToFormItems,
  createEmptyConditionItem,
} from './conditionItems.ts';

export interface UserMessageRuleFormValues {
  displayName: string;
  isEnabled: boolean;
  flowStage: RuleFlowStage;
  conditionMode: 'ALWAYS' | 'AND' | 'OR';
  conditions: ConditionItem[];
  /** Never empty. */
  actions: ActionItem[];
  stopProcessingRules: boolean;
}

export const createUserMessageRuleFormValues = (
  preset?: Partial<UserMessageRuleFormValues>,
): UserMessageRuleFormValues => ({
  displayName: '',
  isEnabled: true,
  flowStage: RuleFlowStage.Inbound,
  conditionMode: 'AND',
  conditions: [createEmptyConditionItem()],
  actions: [createDefaultActionFormItem()],
  stopProcessingRules: false,
  ...preset,
});

export const createImportantUserMessageRuleFormValues = () =>
  createUserMessageRuleFormValues({ actions: [createDefaultActionFormItem('markAsImportance')] });

export const getUserMessageRulePrimaryConditionGroup = ({ matchExpression }: UserMessageRule) =>
  matchExpression.groups?.[0];

export function convertUserMessageRuleToFormValues(
  rule: UserMessageRule,
  departmentNames: ReadonlyMap<string, string> = new Map(),
): EitherResult<UserMessageRuleFormValues> {
  const shared = {
    displayName: rule.displayName,
    isEnabled: rule.isEnabled,
    flowStage: rule.flowStage,
    actions: convertUserMessageRuleActionsToFormValues(rule.actions),
    stopProcessingRules: rule.actions.stopProcessingRules === true,
  };
  if (rule.matchExpression.conjunction === 'ALWAYS') {
    return ok({ ...shared, conditionMode: 'ALWAYS', conditions: [createEmptyConditionItem()] });
  }
  const group = getUserMessageRulePrimaryConditionGroup(rule);
  if (!group) {
    return err({
      code: GlobalErrCode.USER_MESSAGE_RULE_CONDITION_GROUP_MISSING,
      reason: 'condition group is missing for a conditional user message rule',
    });
  }
  const itemLists = group.conditions.map((condition) =>
    convertConditionToFormItems(condition, departmentNames),
  );
  // The tests of one record must all hold, which rows of an "any of" group cannot express.
  const fits = ({ length }: ConditionItem[]) =>
    length === 1 || (length > 1 && group.conjunction === 'AND');
  if (!itemLists.every(fits)) {
    return err({
      code: GlobalErrCode.USER_MESSAGE_RULE_CONDITION_UNSUPPORTED,
      reason: 'the editor cannot show a condition of this rule',
    });
  }
  return ok({ ...shared, conditionMode: group.conjunction, conditions: itemLists.flat() });
}

function toMatchExpression(
  { conditionMode, conditions }: UserMessageRuleFormValues,
  stored: UserMessageRule['matchExpression'] | undefined,
): UserMessageRule['matchExpression'] {
  if (conditionMode === 'ALWAYS') return { conjunction: 'ALWAYS' };
  const primary = {
    conjunction: conditionMode,
    conditions: conditions.map(convertConditionFormItemToRequestCondition),
  };
  if (!stored || stored.conjunction === 'ALWAYS') return { conjunction: 'AND', groups: [primary] };
  return { ...stored, groups: [primary, ...(stored.groups ?? []).slice(1)] };
}

/** Expects valid values. Further condition groups of the stored rule stay as they are. */
export function convertFormValuesToUserMessageRule(
  form: UserMessageRuleFormValues,
  stored?: UserMessageRule,
): UserMessageRuleDraft {
  return {
    id: stored?.id,
    displayName: form.displayName.trim(),
    isEnabled: form.isEnabled,
    flowStage: form.flowStage,
    matchExpression: toMatchExpression(form, stored?.matchExpression),
    actions: {
      ...convertActionFormItemsToRequestActions(form.actions),
      ...(form.stopProcessingRules && { stopProcessingRules: true }),
    },
  };
}
