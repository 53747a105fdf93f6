/*
 * Asks for the login password in a dialog and reports through `onFinish` whether the service
 * accepted it. The hook turns the dialog into a function that the caller runs: the outcome is
 * `succeeded` after an accepted password and `failed` when the user cancels. The caller must
 * render `modalPlaceholder`, which holds the dialog.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import { useState } from 'react';
import { failed, succeeded, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsDescription,
  SettingsField,
  SettingsFormDialog,
  SettingsInput,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { type Finishes, getCancelled } from './verificationResult.ts';

function ValidateLoginPasswordModal({ modalTitle, onFinish }: { modalTitle: string } & Finishes) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { check } = useSettingsFeedback();
  const [password, setPassword] = useState('');

  async function submit() {
    // The password goes out as typed. Trimming serves just to keep OK disabled for blank input,
    // since a space at either end may belong to the password.
    const result = await settingsSDK.validateLoginPassword({ password });
    // After a refusal the dialog stays open with the typed password, so the user can try again.
    if (check(result, 'setting.accountAndSecurity.securityInfo.validateLoginPassword.failed'))
      onFinish(succeeded);
  }

  return (
    <SettingsFormDialog
      title={modalTitle}
      okDisabled={!password.trim()}
      onSubmit={submit}
      onCancel={() => onFinish(failed)}
    >
      <SettingsDescription>
        {t('setting.accountAndSecurity.securityInfo.validateLoginPassword.tip')}
      </SettingsDescription>
      <SettingsField label={t('misctext.colon.loginPassword')}>
        <SettingsInput
          type="password"
          data-testid="login-password-input"
          placeholder={t('misctext.input.password')}
          autoFocus
          value={password}
          onChange={({ target }) => setPassword(target.value)}
        />
      </SettingsField>
    </SettingsFormDialog>
  );
}

export function useValidateLoginPassword() {
  const { show, ctxHolder } = useComponentToImperativeAPI(ValidateLoginPasswordModal, getCancelled);
  return { validateLoginPassword: show, modalPlaceholder: ctxHolder };
}
