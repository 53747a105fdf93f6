import i18next, { type TFunction } from 'i18next';
import en from '../../translations/en.json' with { type: 'json' };

/** The main process's texts by locale key; a language without texts yet shows English ones. */
export const fullLanguageResource: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  en,
};

/** Gives the main process's texts in a language. */
export function createTranslation(language: string): TFunction {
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
  return instance.t;
}
