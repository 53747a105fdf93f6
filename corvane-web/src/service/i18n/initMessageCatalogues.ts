import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';
import type { Catalogue } from './appLanguageResource.ts';

/** Starts the page's texts; components follow when the language changes. */
export function initMessageCatalogues({
  language,
  resources,
}: {
  language: string;
  resources: Readonly<Record<string, { translation: Catalogue }>>;
}) {
  void i18next.use(initReactI18next).init({
    lng: language,
    fallbackLng: 'en',
    load: 'currentOnly',
    resources,
    keySeparator: false,
    nsSeparator: false,
    initAsync: false,
    react: { transSupportBasicHtmlNodes: false },
  });
  return {
    changeLanguage: (lang: string) => {
      void i18next.changeLanguage(lang);
    },
  };
}
