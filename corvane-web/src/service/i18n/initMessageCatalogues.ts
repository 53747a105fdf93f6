import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';
import type { en } from '#web/translations/en/index.ts';
import { appLanguageResource, type Catalogue } from './appLanguageResource.ts';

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
  resources?: Readonly<Record<string, { translation: Catalogue }>>;
}) {
  const addCatalogue = (lang: string, catalogue: Catalogue) => {
    // Nobody changes a catalogue, and copying its thousands of texts would delay the first render.
    i18next.addResourceBundle(lang, 'translation', catalogue, false, false, { skipCopy: true });
  };

  let hasRequestedEnglish = false;
  /** No language should lack a text. If one does, the page loads the English texts beside it. */
  async function addEnglish(): Promise<void> {
    if (hasRequestedEnglish) return;
    hasRequestedEnglish = true;
    addCatalogue('en', await appLanguageResource.en.loadCatalogue());
    // Makes the components read their texts again.
    await i18next.changeLanguage(i18next.language);
  }

  void i18next.use(initReactI18next).init({
    lng: language,
    fallbackLng: 'en',
    load: 'currentOnly',
    resources: resources ?? {},
    keySeparator: false,
    nsSeparator: false,
    initAsync: false,
    saveMissing: true,
    missingKeyHandler: () => void addEnglish(),
    react: { transSupportBasicHtmlNodes: false },
  });
  return {
    addCatalogue,
    changeLanguage: (lang: string) => {
      void i18next.changeLanguage(lang);
    },
  };
}
