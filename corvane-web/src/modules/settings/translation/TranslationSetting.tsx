import type { TFunction } from 'i18next';
import {
  createSettingsV2Hook,
  useAppLanguage,
  useCoreSDK,
  useTranslatorSupportedLanguages,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { appLangToTranslationLangMap } from '#web/modules/mail/index.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  field,
  fieldsOf,
  type SettingsOption,
  type SettingsPageConfig,
  toSaveResult,
} from '../frame/index.ts';

type TranslationData = { translatorHint: boolean; translatorDefaultTargetLang: string };

const useSettings = createSettingsV2Hook(['translatorHintDisabled', 'translatorDefaultTargetLang']);

function createTranslationSettingConfig(
  t: TFunction,
  languageOptions: SettingsOption<string>[],
): SettingsPageConfig<TranslationData> {
  const fields = [
    field<TranslationData, 'on' | 'off'>({
      key: 'translatorHint',
      fromData: ({ translatorHint }) => (translatorHint ? 'on' : 'off'),
      toChanges: (value) => ({ translatorHint: value === 'on' }),
      render: {
        type: 'select',
        labelI18nKey: 'settings.copy.mail.mail045003',
        description: t('settings.copy.mail.mail045006'),
        options: [
          { value: 'on', label: t('common.setting.on') },
          { value: 'off', label: t('common.setting.off') },
        ],
      },
    }),
    fieldsOf<TranslationData>().member('translatorDefaultTargetLang', {
      type: 'select',
      labelI18nKey: 'settings.copy.mail.mail045007',
      options: languageOptions,
      testId: 'translator-default-target-lang',
    }),
  ];
  return {
    titleI18nKey: 'setting.mailSetting.translation',
    blocks: [{ key: 'translationSettings', fields }],
  };
}

function TranslationSettingContent({ header }: AccountPageProps) {
  const { t } = useTranslation();
  const ownLanguage = appLangToTranslationLangMap[useAppLanguage().current.language.key] ?? '';
  const { settingsV2 } = useCoreSDK().settingsSDK;
  const settings = useSettings();
  const languages = useTranslatorSupportedLanguages();
  const stored = settings.result?.isOk() ? settings.result.value : undefined;
  const supported = languages.result?.isOk() ? languages.result.value : undefined;
  const failed = [settings.result, languages.result].find((result) => result?.isErr());

  const isSupported = supported?.some(({ language }) => language === ownLanguage);
  const data = stored &&
    supported && {
      translatorHint: !stored.translatorHintDisabled,
      translatorDefaultTargetLang:
        stored.translatorDefaultTargetLang ?? (isSupported ? ownLanguage : ''),
    };
  const options = (supported ?? []).map(({ language, name }) => ({ value: language, label: name }));

  async function save({ translatorHint, ...others }: Partial<TranslationData>) {
    const hint = translatorHint === undefined ? {} : { translatorHintDisabled: !translatorHint };
    return toSaveResult(await settingsV2.update({ ...hint, ...others }));
  }
  return (
    <ConfigurableSettingsPageV2<TranslationData>
      header={header}
      config={createTranslationSettingConfig(t, options)}
      data={data}
      error={failed?.isErr() ? failed.value : undefined}
      reload={() => Promise.all([settings.refetch(), languages.refetch()])}
      onSave={save}
    />
  );
}

export const TranslationSetting = createAccountPage(
  'setting.mailSetting.translation',
  TranslationSettingContent,
);
