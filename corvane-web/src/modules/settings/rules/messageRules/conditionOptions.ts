import { RuleFlowStage } from 'corvane-interface';
import { isEmailAddress } from 'corvane-spec';
import type { ParseKeys } from 'i18next';
import { isReversed, withoutBlanks } from '../ruleValues.ts';
import {
  addressFieldNames,
  type ConditionField,
  type ConditionItem,
  type ConditionOperator,
  readValue,
} from './conditionItems.ts';

export type FieldConfigs = Record<
  ConditionField,
  { operators?: { value: ConditionOperator; disabled?: boolean }[] }
>;

const toOptions = (...operators: ConditionOperator[]) => operators.map((value) => ({ value }));

/** In the order of the select. */
export const conditionFields: readonly ConditionField[] = [
  ...addressFieldNames,
  'subject',
  'size',
  'withAttachments',
  'date',
  'dailyTime',
];

export function createFieldConfigs({ hasDirectory }: { hasDirectory: boolean }): FieldConfigs {
  const operators = toOptions('equal', 'nequal', 'include', 'exclude');
  return {
    from: { operators: [...operators, { value: 'include_department', disabled: !hasDirectory }] },
    to: { operators },
    cc: { operators },
    toOrCc: { operators },
    bcc: { operators },
    subject: { operators: toOptions('include', 'exclude') },
    size: {},
    withAttachments: {},
    date: { operators: toOptions('before', 'after', 'between') },
    dailyTime: {},
  };
}

/** Only the sender of a mail knows its blind copies. */
export const isFieldAvailableAt = (flowStage: RuleFlowStage, field: ConditionField) =>
  field !== 'bcc' || flowStage === RuleFlowStage.Outbound;

/** Keeps a pair of a field and an operator from occurring twice in a group. */
export function getDisabledOptions({
  ruleGroup: { children },
  currentRuleItem: current,
  fieldConfigs,
}: {
  ruleGroup: { children: readonly ConditionItem[] };
  currentRuleItem: ConditionItem;
  fieldConfigs: FieldConfigs;
}) {
  const operatorsUsedBy = (field: ConditionField) =>
    children.flatMap(({ fieldType, operator }) => (fieldType === field && operator) || []);
  const isExhausted = (field: ConditionField) =>
    (fieldConfigs[field].operators ?? []).every(
      ({ value, disabled }) => disabled || operatorsUsedBy(field).includes(value),
    );
  const usedFields = new Set(children.flatMap(({ fieldType }) => fieldType ?? []));
  return {
    disabledFields: [...usedFields].filter(
      (field) => field !== current.fieldType && isExhausted(field),
    ),
    disabledOperators: current.fieldType
      ? operatorsUsedBy(current.fieldType).filter((operator) => operator !== current.operator)
      : [],
  };
}

const prompt = 'setting.mailSetting.mailFilterRule.prompt';

/** The key of the message for an item's first problem. */
export function validateRuleItem(item: ConditionItem): ParseKeys | undefined {
  const typed = readValue(item);
  switch (typed.kind) {
    case 'recipients': {
      const { recipients } = typed.value;
      if (recipients.length === 0) return 'setting.rules.error.addressEmpty';
      const areValid = recipients.every(({ email }) => isEmailAddress(email));
      return areValid ? undefined : 'setting.rules.error.addressInvalid';
    }
    case 'keywords':
      return withoutBlanks(typed.value.keywords).length > 0
        ? undefined
        : 'setting.rules.error.keywordEmpty';
    case 'departments':
      return typed.value.length > 0 ? undefined : `${prompt}.departmentEmpty`;
    case 'size':
      if ((typed.value.min ?? typed.value.max) === undefined) return `${prompt}.sizeEmpty`;
      return isReversed(typed.value) ? `${prompt}.sizeInvalid` : undefined;
    case 'date': {
      const { start, end } = typed.value;
      const lacksStart = item.operator !== 'before' && start === undefined;
      const lacksEnd = item.operator !== 'after' && end === undefined;
      if (lacksStart || lacksEnd) return 'setting.rules.error.dateEmpty';
      return isReversed({ min: start, max: end }) ? 'setting.rules.error.dateInvalid' : undefined;
    }
    case 'dailyTime':
      return typed.value.startTime && typed.value.endTime
        ? undefined
        : 'setting.rules.error.timeEmpty';
    case 'attachment':
      return typed.value === undefined ? 'setting.rules.error.attachmentEmpty' : undefined;
    default:
      return 'setting.rules.error.conditionIncomplete';
  }
}
