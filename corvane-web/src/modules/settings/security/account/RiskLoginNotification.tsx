import { useCoreSDK, useFeatureSet, useSavedChoice } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsFormItemV2, SettingsSelect, useSettingsFeedback } from '../../frame/index.ts';

export function RiskLoginNotification() {
  const { t } = useTranslation();
  const { globalConfigSDK } = useCoreSDK();
  const { disableRiskLoginNotification } = useFeatureSet();
  const { report } = useSettingsFeedback();
  const [isReceived, choose] = useSavedChoice(
    !disableRiskLoginNotification,
    async (allowRiskLoginNotify) =>
      report(await globalConfigSDK.updateUserSettingAsync({ allowRiskLoginNotify })),
  );
  return (
    <SettingsFormItemV2
      label={t('setting.notification.riskLogin.label')}
      description={t('setting.notification.riskLogin.description')}
    >
      <SettingsSelect
        width={140}
        options={[
          { value: true, label: t('misctext.receive') },
          { value: false, label: t('settings.copy.account.security.alerts.dontReceive') },
        ]}
        value={isReceived}
        onChange={choose}
      />
    </SettingsFormItemV2>
  );
}
