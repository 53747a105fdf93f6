import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';
import type { en } from '#web/translations/en/index.ts';
import type { Catalogue } from './appLanguageResource.ts';

// So the type checker finds every key that the English catalogue lacks.
declare module 'i18next' {
  interface CustomTypeOptions {
    keySeparator: false;
    nsSeparator: false;
    resources: { translation: typeof en };
  }
}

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
