import { CorVaneButton } from 'corvane-component';
import type { ClientPasswordEntry } from 'corvane-request-routes';
import { useState } from 'react';
import { DayPicker, toPickerDay } from '#web/components/dateTime/DayPicker.tsx';
import { useAsyncResult, useCoreSDK, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsField,
  SettingsFormDialog,
  SettingsInline,
  SettingsInput,
  SettingsRadioGroup,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { CopyField } from '../CopyField.tsx';
import { type Expiry, isIncomplete, toExpireTime, toExpiry } from './expiry.ts';

export type NewClientPassword = { description: string; clientPassword: string } & (
  | { version: 'v1' }
  | { version: 'v2'; expireTime: string }
);

function DescriptionField({
  value,
  onChange,
}: {
  value: string;
  onChange: (value: string) => void;
}) {
  const { t } = useTranslation();
  return (
    <SettingsField label={t('setting.security.description')}>
      <SettingsInput
        autoFocus
        maxLength={100}
        placeholder={t('setting.security.clientPassword.descriptionPlaceholder')}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </SettingsField>
  );
}

function ExpiryField({ value, onChange }: { value: Expiry; onChange: (expiry: Expiry) => void }) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  return (
    <SettingsField label={t('setting.security.expires')}>
      <SettingsInline>
        <SettingsRadioGroup
          options={[
            {
              value: 'infinite',
              label: t(
                'setting.accountAndSecurity.securityInfo.clientPassword.expireTime.infinite',
              ),
            },
            { value: 'custom', label: t('setting.security.clientPassword.expiresOn') },
          ]}
          value={value.option}
          onChange={(option) => onChange({ option })}
        />
        {value.option === 'custom' && (
          <DayPicker
            aria-label={t('setting.security.clientPassword.lastDay')}
            minDate={toPickerDay(Date.now(), timeZone)}
            value={value.day}
            onChange={(day) => onChange({ option: 'custom', day: day ?? undefined })}
          />
        )}
      </SettingsInline>
    </SettingsField>
  );
}

/** Generates a new password each time it opens. */
export function AddClientPasswordModal({
  enableV2,
  onSubmit,
  onCancel,
}: {
  enableV2: boolean;
  onSubmit: (password: NewClientPassword) => Promise<unknown>;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const { data, error, reload } = useAsyncResult(useCoreSDK().settingsSDK.generateClientPassword);
  const [description, setDescription] = useState('');
  const [expiry, setExpiry] = useState<Expiry>({ option: 'infinite' });

  function submit() {
    if (!data) return;
    const password = { description: description.trim(), clientPassword: data.clientPassword };
    return onSubmit(
      enableV2
        ? { ...password, version: 'v2', expireTime: toExpireTime(expiry, timeZone) }
        : { ...password, version: 'v1' },
    );
  }

  return (
    <SettingsFormDialog
      title={t('setting.accountAndSecurity.securityInfo.generateClientPassword.mobileTitle')}
      okDisabled={!data || !description.trim() || isIncomplete(expiry)}
      hasEdits={description.trim() !== ''}
      footerLeading={error && <CorVaneButton onClick={reload}>{t('misctext.retry')}</CorVaneButton>}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <CopyField
        label={t('setting.security.password')}
        value={data?.clientPassword}
        description={t('setting.security.clientPassword.shownOnce')}
        error={error && (error.message || t('setting.security.clientPassword.generateFailed'))}
      />
      <DescriptionField value={description} onChange={setDescription} />
      {enableV2 && <ExpiryField value={expiry} onChange={setExpiry} />}
    </SettingsFormDialog>
  );
}

function EditClientPasswordModal({
  itemId,
  initialDescription,
  initialExpireTime,
  onCancel,
}: {
  itemId: string;
  initialDescription: string;
  initialExpireTime?: string;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const { settingsSDK } = useCoreSDK();
  const { report } = useSettingsFeedback();
  const [description, setDescription] = useState(initialDescription);
  const [changedExpiry, setExpiry] = useState<Expiry>();
  const expiry = changedExpiry ?? toExpiry(initialExpireTime, timeZone);

  async function submit() {
    // An expiry set in another time zone must not move when only the description changes.
    const expireTime = (!changedExpiry && initialExpireTime) || toExpireTime(expiry, timeZone);
    if (
      report(
        await settingsSDK.updateClientPasswordV2({
          itemId,
          description: description.trim(),
          expireTime,
        }),
      )
    )
      onCancel();
  }

  return (
    <SettingsFormDialog
      title={t('setting.security.clientPassword.edit')}
      okDisabled={!description.trim() || isIncomplete(expiry)}
      hasEdits={description !== initialDescription || changedExpiry !== undefined}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <DescriptionField value={description} onChange={setDescription} />
      <ExpiryField value={expiry} onChange={setExpiry} />
    </SettingsFormDialog>
  );
}

export function useEditClientPasswordModal() {
  const [item, setItem] = useState<ClientPasswordEntry>();
  return {
    editClientPassword: (edited: ClientPasswordEntry) => setItem(edited),
    modal: item && (
      <EditClientPasswordModal
        itemId={item.id}
        initialDescription={item.description}
        initialExpireTime={item.expireTime}
        onCancel={() => setItem(undefined)}
      />
    ),
  };
}
