import { useRunningFn } from 'corvane-component';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsFormItemV2, SettingsSwitch, useSettingsFeedback } from '../../frame/index.ts';
import { useVerifyBeforeSensitiveOperation } from '../verification/index.ts';
import { StatusRow } from './StatusRow.tsx';
import { useMfaSettings } from './useMfaSettings.ts';

/** The multi-factor switch. */
export function SecurityManagement() {
  const { t } = useTranslation();
  const { disableMfaSwitchAPI } = useFeatureSet();
  const { settings, isLoading, loadError, reload, updateSettings } = useMfaSettings({
    disableMfaSwitchAPI,
  });
  const { check, confirm } = useSettingsFeedback();
  const { verify, modalPlaceholder } = useVerifyBeforeSensitiveOperation();
  const [isUpdating, update] = useRunningFn(updateSettings);

  async function toggle(mfaEnabled: boolean) {
    if (!mfaEnabled) {
      const question = t('setting.accountAndSecurity.mfa.disable.prompt');
      if (!(await confirm(question, t('setting.security.mfa.turnOff')))) return;
      if (!(await verify()).isSuccess) return;
    }
    check(
      await update({ mfaEnabled }),
      `setting.accountAndSecurity.mfa.${mfaEnabled ? 'enable' : 'disable'}.failed`,
    );
  }

  if (disableMfaSwitchAPI) return null;
  const row = {
    label: t('setting.security.mfa'),
    description: t(
      settings?.allowDisableMfa === false
        ? 'setting.security.enforced'
        : 'setting.security.mfa.description',
    ),
  };
  if (!settings)
    return <StatusRow {...row} source={{ value: { isLoading, error: loadError }, reload }} />;
  return (
    <>
      <SettingsFormItemV2 {...row}>
        <SettingsSwitch
          checked={settings.mfaEnabled}
          disabled={!settings.allowDisableMfa}
          loading={isUpdating}
          onChange={toggle}
        />
      </SettingsFormItemV2>
      {modalPlaceholder}
    </>
  );
}
