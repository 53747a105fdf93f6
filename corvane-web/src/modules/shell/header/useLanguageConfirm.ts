/*
 * Changes the app's language after the user confirms it. The question shows the language's name,
 * while the preference is what gets applied.
 */
import { useAppLanguage, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export function useLanguageConfirm() {
  const { t } = useTranslation();
  const { confirm, message } = useUserAgent();
  const { changeAppLanguage } = useAppLanguage();
  const showError = useShowError();

  async function handleLanguageSettingWithConfirm(language: { name: string; preference: string }) {
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content: t('setting.language.change.confirm', { language: language.name }),
      okText: t('misctext.change'),
    });
    // Declining ends here, with no change and no message.
    if (!isConfirmed) return;
    const changed = await changeAppLanguage(language.preference);
    if (changed.isOk()) return void message.success(t('setting.successToSaveMsg'));
    // A failed change comes back as a result value, whose code and reason go to the error display.
    const { code, reason } = changed.value;
    showError({ code, reason }, 'setting.generalSetting.languageSetting.saveStatusUnknown');
  }
  return { handleLanguageSettingWithConfirm };
}
