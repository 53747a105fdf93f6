import type { ParseKeys } from 'i18next';
import { type Ref, useImperativeHandle, useState } from 'react';
import { useIsOrgDirectoryEnable } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsSelect } from '../../frame/index.ts';
import { ConditionValueEditor } from './ConditionValueEditor.tsx';
import {
  type ConditionField,
  type ConditionItem,
  createEmptyConditionItem,
  withOperator,
} from './conditionItems.ts';
import {
  conditionFields,
  createFieldConfigs,
  getDisabledOptions,
  validateRuleItem,
} from './conditionOptions.ts';
import { ItemList } from './formParts.tsx';

type RuleGroup = { children: ConditionItem[] };

/**
 * What the parent can call through `ref`, since the messages live in this component and not in the
 * value.
 */
export interface FlatRuleGroupHandle {
  /** Shows each item's message, and returns whether there is none. */
  validate(conditions: readonly ConditionItem[]): boolean;
  clearErrors(): void;
}

export function FlatRuleGroup({
  value,
  onChange,
  isFieldAvailable,
  ref,
}: {
  value: RuleGroup;
  onChange: (group: RuleGroup) => void;
  isFieldAvailable: (field: ConditionField) => boolean;
  ref: Ref<FlatRuleGroupHandle>;
}) {
  const { t } = useTranslation();
  const fieldConfigs = createFieldConfigs({ hasDirectory: useIsOrgDirectoryEnable() });
  // Created once, so that the row shown for an empty group keeps its key between renders, and with
  // it its focus and its message.
  const [defaultItems] = useState(() => [createEmptyConditionItem()]);
  // Translation keys of the messages by item key, so a message stays with its row when others are
  // removed.
  const [errors, setErrors] = useState<Partial<Record<string, ParseKeys>>>({});
  const items = value.children.length > 0 ? value.children : defaultItems;
  // Covers a field that was chosen while it was available and no longer is. An item without a
  // field is not unavailable, just incomplete.
  const isUnavailable = ({ fieldType }: ConditionItem) => fieldType && !isFieldAvailable(fieldType);

  useImperativeHandle(ref, () => ({
    validate(conditions) {
      const checked = conditions.length > 0 ? conditions : defaultItems;
      const found = Object.fromEntries(checked.map((item) => [item.key, validateRuleItem(item)]));
      setErrors(found);
      // Unavailable items count as errors here even if `validateRuleItem` has nothing against
      // them; their message comes from rendering.
      return !checked.some((item) => isUnavailable(item) || found[item.key]);
    },
    clearErrors: () => setErrors({}),
  }));

  function replace(next: ConditionItem) {
    setErrors({ ...errors, [next.key]: undefined });
    onChange({ children: items.map((item) => (item.key === next.key ? next : item)) });
  }

  const disabledFor = (currentRuleItem: ConditionItem) =>
    getDisabledOptions({ ruleGroup: { children: items }, currentRuleItem, fieldConfigs });

  /** Starts over with the field's first operator that is still free. */
  function changeField({ key }: ConditionItem, fieldType: ConditionField) {
    // Asks without the old operator and value, as they belong to the previous field.
    const { disabledOperators } = disabledFor({ key, fieldType });
    // Stays undefined if the field has no operators or none is free.
    const operator = fieldConfigs[fieldType].operators?.find(
      (option) => !option.disabled && !disabledOperators.includes(option.value),
    )?.value;
    // Leaves `value` out on purpose of the new field: a list of keywords, say, would not fit a
    // size.
    replace({ key, fieldType, operator });
  }

  function renderControls(item: ConditionItem) {
    const { fieldType, operator } = item;
    const { disabledFields, disabledOperators } = disabledFor(item);
    // Hides “bcc” where it is unavailable, except in a row that already has it, whose select would
    // otherwise lack its own option.
    const hiddenFields = isFieldAvailable('bcc') || fieldType === 'bcc' ? [] : ['bcc'];
    const operators = fieldType && fieldConfigs[fieldType].operators;
    return (
      <>
        <SettingsSelect
          aria-label={t('setting.rules.field')}
          placeholder={t('setting.rules.chooseCondition')}
          width={184}
          options={conditionFields
            .filter((field) => !hiddenFields.includes(field))
            .map((field) => ({
              value: field,
              label: t(`setting.rules.field.${field}`),
              disabled: field !== 'dailyTime' && disabledFields.includes(field),
            }))}
          value={fieldType}
          onChange={(field) => changeField(item, field)}
        />
        {operators && (
          <SettingsSelect
            aria-label={t('setting.rules.operator')}
            width={156}
            options={operators.map((option) => ({
              value: option.value,
              label: t(`setting.rules.operator.${option.value}`),
              disabled: option.disabled || disabledOperators.includes(option.value),
            }))}
            value={operator}
            onChange={(next) => replace(withOperator(item, next))}
          />
        )}
        <ConditionValueEditor
          key={fieldType}
          fieldType={fieldType}
          operator={operator}
          value={item.value}
          onChange={(next) => replace({ ...item, value: next })}
        />
      </>
    );
  }

  return (
    <ItemList
      rows={items.map((item, index) => {
        // An unavailable field shows its message at once, without waiting for `validate`, and
        // ahead of any other error of the row.
        const error = isUnavailable(item) ? 'setting.rules.error.bccInbound' : errors[item.key];
        return {
          key: item.key,
          label: t('setting.rules.condition', { number: index + 1 }),
          controls: renderControls(item),
          error: error && t(error),
        };
      })}
      addLabel={t('setting.rules.addCondition')}
      removeLabel={t('setting.rules.removeCondition')}
      onAdd={() => onChange({ children: [...items, createEmptyConditionItem()] })}
      onRemove={(index) => onChange({ children: items.toSpliced(index, 1) })}
    />
  );
}
