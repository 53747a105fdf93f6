import { InputNumber } from 'antd';
import { ContactsLOutlinedIcon, CorVaneButton, IconButton } from 'corvane-component';
import type { RuleDepartment } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import { use } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { TagsInput } from '#web/modules/mail/index.ts';
import {
  ContactSelectFormInput,
  useDepartmentsSelectModal,
  usePeoplePicker,
} from '#web/modules/people/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { SettingsInline, SettingsSelect } from '../../frame/index.ts';
import { BytesPerKB, type SizeRange, toKB } from '../ruleValues.ts';
import { BorderedField, FieldLine, type InputProps } from './layout.ts';
import { TypingContext } from './typingContext.ts';

export function MailRuleRecipientsInput({
  value = [],
  onChange,
  disabled,
  selectionLabel,
}: InputProps<Person[]> & { selectionLabel: string }) {
  const { t } = useTranslation();
  const noteTyping = use(TypingContext);
  const { pickPeople, modalPlaceholder } = usePeoplePicker(selectionLabel);

  async function pick() {
    const picked = await pickPeople(value, (people) =>
      noteTyping(people && (() => onChange(people))),
    );
    if (picked) onChange(picked);
  }

  return (
    <FieldLine>
      <BorderedField aria-disabled={disabled}>
        <ContactSelectFormInput
          aria-label={selectionLabel}
          placeholder={t('setting.rules.addressPlaceholder')}
          value={value}
          disabled={disabled}
          onChange={onChange}
          onTyping={(typed) => noteTyping(typed && (() => onChange(typed)))}
        />
      </BorderedField>
      <IconButton
        title={t('setting.rules.choosePeople')}
        icon={<ContactsLOutlinedIcon size={18} />}
        disabled={disabled}
        onClick={pick}
      />
      {modalPlaceholder}
    </FieldLine>
  );
}

export function MailRuleKeywordsInput(props: InputProps<string[]>) {
  const { t } = useTranslation();
  const noteTyping = use(TypingContext);
  return (
    <BorderedField>
      <TagsInput
        {...props}
        onTyping={(typed) => noteTyping(typed && (() => props.onChange(typed)))}
        itemHeight={22}
        ariaLabel={t('setting.mailSetting.userMessageRule.condition.keyword.placeholder')}
        placeholder={t('setting.mailSetting.userMessageRule.condition.keyword.batchHint')}
      />
    </BorderedField>
  );
}

const DepartmentNames = styled.div`
  padding: 4px 11px;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
  line-height: 22px;
  overflow-wrap: anywhere;

  &[data-empty='true'] {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

export function MailRuleDepartmentsInput({
  value = [],
  onChange,
  disabled,
}: InputProps<RuleDepartment[]>) {
  const { t } = useTranslation();
  const { selectDepartments, modalPlaceholder } = useDepartmentsSelectModal();
  const names = value.map(({ name }) => name || t('misctext.unknown')).join(listSeparator());

  async function pick() {
    const picked = await selectDepartments({ defaultSelectedDepartments: value });
    if (picked) onChange(picked.map(({ id, name }) => ({ id, name })));
  }

  return (
    <FieldLine>
      <BorderedField aria-disabled={disabled}>
        <DepartmentNames data-empty={!names}>
          {names || t('setting.rules.noDepartments')}
        </DepartmentNames>
      </BorderedField>
      <CorVaneButton disabled={disabled} onClick={pick}>
        {t('setting.rules.chooseDepartments')}
      </CorVaneButton>
      {modalPlaceholder}
    </FieldLine>
  );
}

/** Shows kilobytes; its value is in bytes. */
export function MailRuleSizeRangeInput({ value = {}, onChange, disabled }: InputProps<SizeRange>) {
  const { t } = useTranslation();
  const renderBound = (bound: keyof SizeRange) => (
    <InputNumber
      aria-label={t(`setting.rules.size.${bound}`)}
      min={0}
      max={999_999}
      precision={0}
      controls={false}
      style={{ width: 96 }}
      disabled={disabled}
      value={toKB(value[bound]) ?? null}
      onChange={(kb) =>
        onChange({ ...value, [bound]: kb === null ? undefined : Math.round(kb) * BytesPerKB })
      }
    />
  );
  return (
    <SettingsInline>
      {renderBound('min')}
      KB -{renderBound('max')}
      KB
    </SettingsInline>
  );
}

export function MailRuleAttachmentStateInput({ value, onChange, disabled }: InputProps<boolean>) {
  const { t } = useTranslation();
  return (
    <SettingsSelect
      aria-label={t('misctext.attachment')}
      placeholder={t('misctext.select')}
      width={200}
      options={[
        { value: 'with', label: t('settings.copy.mail.mail044104') },
        { value: 'without', label: t('settings.copy.mail.mail044106') },
      ]}
      disabled={disabled}
      value={value === undefined ? undefined : value ? 'with' : 'without'}
      onChange={(choice) => onChange(choice === 'with')}
    />
  );
}
