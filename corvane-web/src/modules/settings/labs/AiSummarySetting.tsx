/*
 * Shows one switch for the account's AI mail summaries, provided the feature set says that the
 * organisation offers them. The setting is read through a hook built for that single key, goes to
 * the configurable page as either data or error, and is written back through the shared save
 * function. Without the organisation's feature the read is skipped and the page is rendered bare.
 */
import { createSettingsV2Hook, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  fieldsOf,
  SettingsPage,
  useSaveSettings,
} from '../frame/index.ts';

type SummaryData = { enableAIMailSummary: boolean };

const useSettings = createSettingsV2Hook(['enableAIMailSummary']);

function AiSummarySettingContent(page: AccountPageProps) {
  const { t } = useTranslation();
  const saveSettings = useSaveSettings();
  const { enableAIMailSummaryFromOrg } = useFeatureSet();
  const { result, refetch } = useSettings({ skip: !enableAIMailSummaryFromOrg });
  // Must stay below the hooks, so that their order is the same whether or not the feature is on.
  if (!enableAIMailSummaryFromOrg) return <SettingsPage {...page} />;

  const fields = [
    fieldsOf<SummaryData>().toggle('enableAIMailSummary', 'setting.aiSummary.enable', {
      description: t('setting.aiSummary.enable.description'),
    }),
  ];
  return (
    <ConfigurableSettingsPageV2<SummaryData>
      header={page.header}
      config={{ titleI18nKey: 'setting.menu.ai.aiSummary', blocks: [{ key: 'summary', fields }] }}
      data={result?.isOk() ? result.value : undefined}
      error={result?.isErr() ? result.value : undefined}
      reload={refetch}
      onSave={saveSettings}
    />
  );
}

export const AiSummarySetting = createAccountPage(
  'setting.menu.ai.aiSummary',
  AiSummarySettingContent,
);
