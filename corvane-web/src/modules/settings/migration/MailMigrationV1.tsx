/*
 * Handles an account's single migration, steered by the `migrateStatus` user setting. BEGIN and
 * OVER show the progress, other values the start form, which after FAIL becomes a retry. The
 * progress part polls the service and emits the status it reads as a `UserSettingUpdate` event, so
 * a migration that fails while it is watched leads back to the form.
 */
import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { MigrateProcessData } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import { MigrateStatus, MigrateType } from 'corvane-interface';
import { useEffect, useEffectEvent, useState } from 'react';
import { useCoreSDK, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  keysOf,
  SettingsDescription,
  SettingsFieldset,
  SettingsFormItemV2,
  SettingsLoadError,
  SettingsLoading,
  SettingsPage,
  useSettingsFeedback,
} from '../frame/index.ts';
import {
  emptyLogin,
  LoginForm,
  MigrateTips,
  MigrationProgress,
  MigrationStatusTag,
  SourceLoginFields,
} from './migrationParts.tsx';
import { usePolledResult } from './usePolledResult.ts';

function StartMigrateForm({ isUpdate }: { isUpdate: boolean }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message, confirm } = useUserAgent();
  const { checkAction } = useSettingsFeedback();
  const [login, setLogin] = useState(emptyLogin);

  // An effect event sees the latest `login` without being a dependency. With `login` in the
  // dependencies, each keystroke would fetch the account again.
  const showCurrentAccount = useEffectEvent((result: EitherResult<{ emailAddress: string }>) => {
    // The fetched address fills the field just when it is empty, so what the user typed during the
    // request is kept.
    if (result.isOk())
      setLogin({ ...login, sourceAccount: login.sourceAccount || result.value.emailAddress });
    else checkAction(result, 'settings.migration.get.current.account');
  });
  useEffect(() => {
    if (!isUpdate) return;
    // Cleared on cleanup, so that an answer arriving after the form has gone neither fills a field
    // nor reports a failure.
    let isShown = true;
    void settingsSDK
      .getCurrentMigrateAccount()
      .then((result) => isShown && showCurrentAccount(result));
    return () => {
      isShown = false;
    };
  }, [isUpdate, settingsSDK]);

  const [isStarting, start] = useRunningFn(settingsSDK.startMigrate);
  async function submit() {
    // Trimmed before the check, so a field with nothing but blanks counts as empty, and the
    // service gets the address without stray blanks.
    const emailAddress = login.sourceAccount.trim();
    const userName = login.sourceUserName.trim();
    // Blanks can be part of a password.
    const password = login.sourcePassword;
    if (!emailAddress || !userName || !password) {
      return void message.error(t('setting.migration.accountInput.empty'));
    }
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content: t('settings.migration.email.folders.tips', { migrateAccount: emailAddress }),
      okText: t('settings.migration.start'),
    });
    // Declining leaves the form as it was filled in; nothing has been sent yet.
    if (!isConfirmed) return;
    checkAction(
      await start({ emailAddress, userName, password, isUpdate }),
      'settings.migration.action.desc',
    );
  }

  return (
    <>
      <SettingsDescription>
        {t(isUpdate ? 'settings.migration.retry.description' : 'settings.migration.description')}
      </SettingsDescription>
      <LoginForm
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself, which would reload the page.
          event.preventDefault();
          if (!isStarting) void submit();
        }}
      >
        <SettingsFieldset disabled={isStarting}>
          <SourceLoginFields value={login} onChange={setLogin} />
        </SettingsFieldset>
        <CorVaneButton
          type="primary"
          htmlType="submit"
          loading={isStarting}
          style={{ marginTop: 20 }}
        >
          {t('settings.migration.start')}
        </CorVaneButton>
      </LoginForm>
    </>
  );
}

const progressIntervalMs = 3000;

/**
 * Tells `usePolledResult` which results are not final. An error counts as one of them, so a failed
 * request isn't taken for the end of the migration; OVER and FAIL are final.
 */
const mayStillChange = (result: EitherResult<MigrateProcessData>) =>
  result.isErr() || result.value.migrateStatus === MigrateStatus.BEGIN;

function MigrateProcessContent() {
  const { t } = useTranslation();
  const { settingsSDK, eventBus } = useCoreSDK();
  const result = usePolledResult(
    settingsSDK.getMigrateProcessData,
    mayStillChange,
    progressIntervalMs,
  );
  // Undefined while loading and after a failed request, so the effect below emits nothing in those
  // cases. It also runs on a change of status, not on each poll that returns the same one.
  const migrateStatus = result?.isOk() ? result.value.migrateStatus : undefined;
  useEffect(() => {
    // After a failure, this brings the start form back.
    if (migrateStatus) eventBus.emit('UserSettingUpdate', { migrateStatus });
  }, [eventBus, migrateStatus]);

  if (!result) return <SettingsLoading rows={3} />;
  if (result.isErr()) return <SettingsLoadError error={result.value} />;
  const { migrateFinishedCount, migrateTotalCount, migrateType } = result.value;
  // Looks up the enum name that belongs to the numeric or string value, for display. A value
  // without a name leaves the row empty, and a `_SSL` in the name is shown as ` (SSL)`.
  const protocol = keysOf(MigrateType).find((name) => MigrateType[name] === migrateType);
  return (
    <>
      <SettingsFormItemV2 label={t('setting.table.status')}>
        <MigrationStatusTag
          statusCode={migrateStatus === MigrateStatus.OVER ? 'COMPLETED' : 'INPROGRESS'}
        />
      </SettingsFormItemV2>
      <SettingsFormItemV2 label={t('settings.migration.progress.label')}>
        <MigrationProgress finished={migrateFinishedCount} total={migrateTotalCount} />
      </SettingsFormItemV2>
      <SettingsFormItemV2 label={t('settings.migration.protocol')} showDivider={false}>
        {protocol?.replace('_SSL', ' (SSL)')}
      </SettingsFormItemV2>
    </>
  );
}

/** One migration per account, whose status is a user setting. */
export function MailMigrationV1(page: AccountPageProps) {
  const status = useUserSetting('migrateStatus');
  const isProfileLoaded = Boolean(useUserSetting('email'));
  // Before the profile is there, a missing status says nothing about the migration. The progress
  // view asks the service itself and shows its own skeleton, so the start form doesn't appear for
  // a migration that is already under way.
  const showsProgress =
    !isProfileLoaded || status === MigrateStatus.BEGIN || status === MigrateStatus.OVER;
  const content = (
    <>
      {showsProgress ? (
        <MigrateProcessContent />
      ) : (
        <StartMigrateForm isUpdate={status === MigrateStatus.FAIL} />
      )}
      <MigrateTips />
    </>
  );
  return <SettingsPage {...page} content={content} />;
}
