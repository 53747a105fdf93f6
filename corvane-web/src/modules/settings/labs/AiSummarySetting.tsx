import { createSettingsV2Hook, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  ConfigurableSettingsPageV2,
  fieldsOf,
  SettingsPage,
  useSaveSettings,
} from '../frame/index.ts';

type SummaryData = { enableAIMailSummary: boolean };

const useSettings = createSettingsV2Hook(['enableAIMailSummary']);

export function AiSummarySetting() {
  const { t } = useTranslation();
  const saveSettings = useSaveSettings();
  const { enableAIMailSummaryFromOrg } = useFeatureSet();
  const { result, refetch } = useSettings({ skip: !enableAIMailSummaryFromOrg });
  if (!enableAIMailSummaryFromOrg) return <SettingsPage title={t('setting.menu.ai.aiSummary')} />;

  const fields = [
    fieldsOf<SummaryData>().toggle('enableAIMailSummary', 'setting.aiSummary.enable', {
      description: t('setting.aiSummary.enable.description'),
    }),
  ];
  return (
    <ConfigurableSettingsPageV2<SummaryData>
      config={{ titleI18nKey: 'setting.menu.ai.aiSummary', blocks: [{ key: 'summary', fields }] }}
      data={result?.isOk() ? result.value : undefined}
      error={result?.isErr() ? result.value : undefined}
      reload={refetch}
      onSave={saveSettings}
    />
  );
}
