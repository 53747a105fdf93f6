import { useComponentToImperativeAPI } from 'corvane-component';
import { useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsDescription,
  SettingsField,
  SettingsFormDialog,
  SettingsInput,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { type Finishes, getNotPassed, notPassed, passed } from './verificationResult.ts';

function ValidateLoginPasswordModal({ modalTitle, onFinish }: { modalTitle: string } & Finishes) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { check } = useSettingsFeedback();
  const [password, setPassword] = useState('');

  async function submit() {
    const result = await settingsSDK.validateLoginPassword({ password });
    if (check(result, 'setting.accountAndSecurity.securityInfo.validateLoginPassword.failed'))
      onFinish(passed);
  }

  return (
    <SettingsFormDialog
      title={modalTitle}
      okDisabled={!password.trim()}
      onSubmit={submit}
      onCancel={() => onFinish(notPassed)}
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
  const { show, ctxHolder } = useComponentToImperativeAPI(ValidateLoginPasswordModal, getNotPassed);
  return { validateLoginPassword: show, modalPlaceholder: ctxHolder };
}
