import { isValidPassword } from 'corvane-spec';
import { type ChangeEvent, useState } from 'react';
import { useCoreSDK, useShowError, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsField, SettingsFormDialog, SettingsInput } from '../../frame/index.ts';
import { useImageCodeField } from '../verification/useImageCodeField.tsx';

function UpdatePasswordModal({ onOk, onCancel }: { onOk: () => void; onCancel: () => void }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const loginEmail = useUserSetting('loginEmail') ?? '';
  const { proof, field, refreshVerificationImage } = useImageCodeField();
  const [form, setForm] = useState({ currentPassword: '', newPassword: '', confirmation: '' });
  const [wasSubmitted, setWasSubmitted] = useState(false);
  const { currentPassword, newPassword, confirmation } = form;
  const isWeak = !isValidPassword({ password: newPassword, loginEmail });
  const isMismatch = confirmation !== newPassword;

  async function submit() {
    setWasSubmitted(true);
    if (!proof || isWeak || isMismatch) return;
    const result = await settingsSDK.updatePasswordWithVerificationCode({
      ...proof,
      currentPassword,
      newPassword,
    });
    if (result.isErr()) {
      refreshVerificationImage();
      showError(result.value, 'setting.accountAndSecurity.securityInfo.changePassword.failed');
      return;
    }
    onOk();
    void message.success(t('setting.accountAndSecurity.securityInfo.password.updateSuccess'));
  }

  const bind = (name: keyof typeof form) => ({
    type: 'password',
    value: form[name],
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) =>
      setForm({ ...form, [name]: target.value }),
  });
  const rule = t('setting.accountAndSecurity.securityInfo.password.invalidPrompt');
  return (
    <SettingsFormDialog
      title={t('setting.accountAndSecurity.securityInfo.button.changePwd')}
      okDisabled={!proof?.verificationCode || !currentPassword}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <SettingsField label={t('setting.security.password.current')}>
        <SettingsInput autoFocus {...bind('currentPassword')} />
      </SettingsField>
      <SettingsField
        label={t('setting.security.password.new')}
        description={rule}
        error={isWeak && (wasSubmitted || confirmation !== '') && rule}
      >
        <SettingsInput {...bind('newPassword')} />
      </SettingsField>
      <SettingsField
        label={t('setting.security.password.repeat')}
        error={
          isMismatch &&
          (wasSubmitted || !newPassword.startsWith(confirmation)) &&
          t('setting.accountAndSecurity.securityInfo.password.twoPasswordsNotMatch')
        }
      >
        <SettingsInput {...bind('confirmation')} />
      </SettingsField>
      {field}
    </SettingsFormDialog>
  );
}

/** The dialog is unmounted while it is closed, so that typed passwords don't stay in memory. */
export function useUpdatePasswordModal() {
  const [isVisible, setIsVisible] = useState(false);
  const close = () => setIsVisible(false);
  return {
    showModal: () => setIsVisible(true),
    updatePasswordModal: isVisible && <UpdatePasswordModal onOk={close} onCancel={close} />,
  };
}
