import i18next, { type i18n, type TFunction } from 'i18next';
import { customConfiguration } from '#common/customConfig/index.ts';
import en from '../../translations/en.json' with { type: 'json' };

/** The main process's texts by locale key; a language without texts yet shows English ones. */
export const fullLanguageResource: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  en,
};

/** The main process's texts; its `t` always returns them in the language last changed to. */
export function createTranslation(language: string): i18n {
  const instance = i18next.createInstance();
  void instance.init({
    lng: language,
    fallbackLng: 'en',
    keySeparator: false,
    nsSeparator: false,
    initAsync: false,
    interpolation: { escapeValue: false },
    resources: Object.fromEntries(
      Object.entries(fullLanguageResource).map(([key, translation]) => [key, { translation }]),
    ),
  });
  return instance;
}

/** The application's name in the present language. */
export function getAppName(t: TFunction): string {
  return t(customConfiguration.appNameLanguageKey);
}
