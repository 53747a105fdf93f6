import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { MigrationTask } from 'corvane-request-routes';
import { type ReactNode, useState } from 'react';
import { Banner } from '#web/components/index.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsFieldset, SettingsInline } from '../frame/index.ts';
import { LoginForm, type SourceLogin, SourceLoginFields } from './migrationParts.tsx';
import { MigrateWeChatQrCode, useMigrateWeChatLoginAvailable } from './weChatLogin.tsx';

/** The sign-in to a task's old mailbox, by password or, where offered, by QR code. */
export function useMigrationTaskForm(
  task: MigrationTask,
  onSubmit: (login: SourceLogin) => Promise<unknown>,
) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { sourceAccount, sourceUserName } = task;
  const [login, setLogin] = useState({ sourceAccount, sourceUserName, sourcePassword: '' });
  const [usesQrCode, setUsesQrCode] = useState(false);
  const { available } = useMigrateWeChatLoginAvailable(task.id);

  async function submit() {
    if (!login.sourceAccount.trim() || !login.sourcePassword) {
      return void message.error(t('setting.migration.accountInput.empty'));
    }
    await onSubmit({
      ...login,
      sourceAccount: login.sourceAccount.trim(),
      sourceUserName: login.sourceUserName.trim(),
    });
  }

  return {
    usesQrCode,
    submit,
    form: usesQrCode ? (
      <MigrateWeChatQrCode taskId={task.id} />
    ) : (
      <SourceLoginFields
        value={login}
        onChange={setLogin}
        isAccountFixed={Boolean(sourceAccount)}
      />
    ),
    switchButton: available && (
      <CorVaneButton type="link" onClick={() => setUsesQrCode(!usesQrCode)}>
        {t(usesQrCode ? 'settings.migration.usePassword' : 'settings.migration.useWeChat')}
      </CorVaneButton>
    ),
  };
}

export function UnstartedMigration({
  title,
  task,
  updateTaskInfo,
}: {
  title: ReactNode;
  task: MigrationTask;
  updateTaskInfo: (login: SourceLogin) => Promise<unknown>;
}) {
  const { t } = useTranslation();
  const [isStarting, start] = useRunningFn(updateTaskInfo);
  const { form, submit, switchButton, usesQrCode } = useMigrationTaskForm(task, start);
  const prompt = (
    <>
      <strong>{t('settings.migration.prompt.waitingForPassword')}</strong>
      <div>{t('settings.migration.desc.waitingForPassword')}</div>
    </>
  );
  return (
    <>
      {title}
      <Banner message={prompt} style={{ margin: '8px 0 16px' }} />
      <LoginForm
        onSubmit={(event) => {
          event.preventDefault();
          if (!isStarting) void submit();
        }}
      >
        <SettingsFieldset disabled={isStarting}>{form}</SettingsFieldset>
        <SettingsInline style={{ marginTop: 20 }}>
          {!usesQrCode && (
            <CorVaneButton type="primary" htmlType="submit" loading={isStarting}>
              {t('settings.migration.start')}
            </CorVaneButton>
          )}
          {switchButton}
        </SettingsInline>
      </LoginForm>
    </>
  );
}
