/*
 * Builds the account settings page for mail translation: whether the translation hint shows, and
 * which language is the default target. Two queries feed it, the stored settings and the languages
 * that the translator supports, and the form gets its data only once both have succeeded. Each
 * render builds the page config again from the current labels and languages, and the shared
 * settings page displays it, saves it and triggers the reload.
 */
import type { TFunction } from 'i18next';
import {
  createSettingsV2Hook,
  useAppLanguage,
  useTranslatorSupportedLanguages,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { appLangToTranslationLangMap } from '#web/modules/mail/index.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  fieldsOf,
  type SettingsOption,
  type SettingsPageConfig,
  useSaveSettings,
} from '../frame/index.ts';

type TranslationData = { translatorHintDisabled: boolean; translatorDefaultTargetLang: string };

const useSettings = createSettingsV2Hook(['translatorHintDisabled', 'translatorDefaultTargetLang']);

function createTranslationSettingConfig(
  t: TFunction,
  languageOptions: SettingsOption<string>[],
): SettingsPageConfig<TranslationData> {
  const { select, member } = fieldsOf<TranslationData>();
  // The stored flag says that the hint is disabled, so the labels run the other way round: false
  // reads as on and true as off.
  const fields = [
    select(
      'translatorHintDisabled',
      'settings.copy.mail.mail045003',
      [
        { value: false, label: t('common.setting.on') },
        { value: true, label: t('common.setting.off') },
      ],
      { description: t('settings.copy.mail.mail045006') },
    ),
    member('translatorDefaultTargetLang', {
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
  const settings = useSettings();
  const languages = useTranslatorSupportedLanguages();
  const stored = settings.result?.isOk() ? settings.result.value : undefined;
  const supported = languages.result?.isOk() ? languages.result.value : undefined;
  // The settings come first in the array, so when both queries fail the page shows the settings
  // error.
  const failed = [settings.result, languages.result].find((result) => result?.isErr());

  const isSupported = supported?.some(({ language }) => language === ownLanguage);
  // Stays undefined until both results are ok. A stored target language is kept even if the
  // supported list lacks it, because only null or undefined leads to the fallback. Without a
  // stored one, the language of the app is preselected if the translator supports it.
  const data = stored &&
    supported && {
      ...stored,
      translatorDefaultTargetLang:
        stored.translatorDefaultTargetLang ?? (isSupported ? ownLanguage : ''),
    };
  const options = (supported ?? []).map(({ language, name }) => ({ value: language, label: name }));

  // A reload fetches both queries again, whichever of them failed.
  return (
    <ConfigurableSettingsPageV2<TranslationData>
      header={header}
      config={createTranslationSettingConfig(t, options)}
      data={data}
      error={failed?.isErr() ? failed.value : undefined}
      reload={() => Promise.all([settings.refetch(), languages.refetch()])}
      onSave={useSaveSettings()}
    />
  );
}

export const TranslationSetting = createAccountPage(
  'setting.mailSetting.translation',
  TranslationSettingContent,
);
