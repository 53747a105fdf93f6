import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useComposeEditorProofreadingSettings } from '#web/modules/proofreading/index.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  fieldsOf,
  toSaveResult,
} from '../frame/index.ts';

type ProofreadingData = { grammar: boolean; clarity: boolean; autoCorrect: boolean };

const { toggle } = fieldsOf<ProofreadingData>();

function ProofreadingSettingContent({ header }: AccountPageProps) {
  const { t } = useTranslation();
  const settings = useComposeEditorProofreadingSettings({ enabled: true });
  const { grammarChecker, clarityChecker, isInitialLoading, error } = settings;
  const fields = [
    toggle('grammar', 'editor.rooster.proofreading.grammarSetting', {
      description: t('editor.rooster.proofreading.grammarSetting.description'),
    }),
    toggle('clarity', 'editor.rooster.proofreading.claritySetting', {
      description: t('editor.rooster.proofreading.claritySetting.description'),
    }),
    toggle('autoCorrect', 'editor.rooster.proofreading.autoCorrectSetting', {
      description: t('editor.rooster.proofreading.autoCorrectSetting.description'),
    }),
  ];

  async function save({ grammar, clarity, autoCorrect }: Partial<ProofreadingData>) {
    return toSaveResult<ProofreadingData>(
      await settings.updateEditorProofreadingSettings({
        grammarChecker: {
          ...(grammar !== undefined && { enabled: grammar }),
          ...(autoCorrect !== undefined && { autoCorrect }),
        },
        clarityChecker: clarity === undefined ? {} : { enabled: clarity },
      }),
    );
  }
  return (
    <ConfigurableSettingsPageV2<ProofreadingData>
      header={header}
      config={{
        titleI18nKey: 'editor.rooster.proofreading.title',
        blocks: [{ key: 'proofreading', fields }],
      }}
      data={
        isInitialLoading || error
          ? undefined
          : {
              grammar: grammarChecker.enabled,
              clarity: clarityChecker.enabled,
              autoCorrect: grammarChecker.autoCorrect,
            }
      }
      error={error}
      reload={settings.refetch}
      onSave={save}
    />
  );
}

export const ProofreadingSetting = createAccountPage(
  'editor.rooster.proofreading.title',
  ProofreadingSettingContent,
);
