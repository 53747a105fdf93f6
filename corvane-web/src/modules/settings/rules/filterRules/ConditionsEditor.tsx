import type { RuleDepartment } from 'corvane-request-routes';
import { styled } from 'styled-components';
import { useIsOrgDirectoryEnable } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsSelect } from '../../frame/index.ts';
import {
  MailRuleAttachmentStateInput,
  MailRuleDepartmentsInput,
  MailRuleSizeRangeInput,
} from '../inputs/conditionInputs.tsx';
import { type InputProps, Stack } from '../inputs/layout.ts';
import { KeywordsInputEditor, RecipientsInputEditor } from '../inputs/valueEditors.tsx';
import type { SizeRange } from '../ruleValues.ts';
import {
  type AddressConditionValue,
  type ConditionFormValues,
  type ConditionOperation,
  conditionOperationI18nKeyMap,
  type Switchable,
} from './formValues.ts';
import { type ChangePart, SwitchableRow } from './SwitchableRow.tsx';
import { mergeSizeRangeChangeForForm, normalizeSizeRangeForForm } from './sizeRange.ts';

const OperationAndValue = styled.div`
  display: grid;
  grid-template-columns: 200px minmax(0, 1fr);
  align-items: start;
  gap: 8px;
`;

const operationsOf = {
  from: ['equal', 'nequal', 'include', 'exclude', 'include_department'],
  to: ['equal', 'nequal', 'include', 'exclude'],
  subject: ['include', 'exclude'],
} as const;

function DepartmentsInputEditor(props: InputProps<RuleDepartment[]>) {
  return <MailRuleDepartmentsInput {...props} />;
}

function AddressConditionInput({
  label,
  operations,
  value,
  onChange,
  disabled,
}: Required<InputProps<AddressConditionValue>> & {
  label: string;
  operations: readonly ConditionOperation[];
}) {
  const { t } = useTranslation();
  const hasDirectory = useIsOrgDirectoryEnable();
  const change = (changes: Partial<AddressConditionValue>) => onChange({ ...value, ...changes });

  function renderValueEditor() {
    switch (value.operation) {
      case 'equal':
      case 'nequal':
        return (
          <RecipientsInputEditor
            resultBoxLabel={label}
            disabled={disabled}
            value={{
              recipients: value.mailBoxes,
              mainAccountSensitive: value.mainAccountSensitive,
            }}
            onChange={({ recipients, ...rest }) => change({ ...rest, mailBoxes: recipients })}
          />
        );
      case 'include_department':
        return (
          <DepartmentsInputEditor
            disabled={disabled}
            value={value.departmentList}
            onChange={(departmentList) => change({ departmentList })}
          />
        );
      default:
        return <KeywordsInputEditor disabled={disabled} value={value} onChange={change} />;
    }
  }

  return (
    <OperationAndValue>
      <SettingsSelect
        aria-label={t('setting.rules.operator')}
        options={operations.map((operation) => ({
          value: operation,
          label: t(conditionOperationI18nKeyMap[operation]),
          disabled: operation === 'include_department' && !hasDirectory,
        }))}
        disabled={disabled}
        value={value.operation}
        onChange={(operation) => change({ operation })}
      />
      {renderValueEditor()}
    </OperationAndValue>
  );
}

function MailSizeConditionEditor({
  sizeInfo,
  onChange,
}: {
  sizeInfo: Switchable<SizeRange>;
  onChange: ChangePart<SizeRange>;
}) {
  const { t } = useTranslation();
  const shown = normalizeSizeRangeForForm(sizeInfo.value);
  const label = t('setting.mailSetting.mailFilterRule.mailSize');
  return (
    <SwitchableRow label={label} part={sizeInfo} onChange={onChange}>
      {(input) => (
        <MailRuleSizeRangeInput
          disabled={input.disabled}
          value={shown}
          onChange={(next) => input.onChange(mergeSizeRangeChangeForForm(input.value, shown, next))}
        />
      )}
    </SwitchableRow>
  );
}

function WithAttachmentsConditionEditor({
  attachmentInfo,
  onChange,
}: {
  attachmentInfo: Switchable<boolean>;
  onChange: ChangePart<boolean>;
}) {
  const { t } = useTranslation();
  return (
    <SwitchableRow label={t('misctext.attachment')} part={attachmentInfo} onChange={onChange}>
      {(input) => <MailRuleAttachmentStateInput {...input} />}
    </SwitchableRow>
  );
}

export function ConditionsEditor({
  value,
  onChange,
}: {
  value: ConditionFormValues;
  onChange: (value: ConditionFormValues) => void;
}) {
  const { t } = useTranslation();
  return (
    <Stack>
      {(['from', 'to', 'subject'] as const).map((field) => {
        const label = t(`setting.rules.filterField.${field}`);
        return (
          <SwitchableRow
            key={field}
            label={label}
            part={value[field]}
            onChange={(part) => onChange({ ...value, [field]: part })}
          >
            {(input) => (
              <AddressConditionInput {...input} label={label} operations={operationsOf[field]} />
            )}
          </SwitchableRow>
        );
      })}
      <MailSizeConditionEditor
        sizeInfo={value.size}
        onChange={(size) => onChange({ ...value, size })}
      />
      <WithAttachmentsConditionEditor
        attachmentInfo={value.withAttachments}
        onChange={(withAttachments) => onChange({ ...value, withAttachments })}
      />
    </Stack>
  );
}
