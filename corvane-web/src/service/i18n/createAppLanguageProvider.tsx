import { KitLocaleContext, useObservable } from 'corvane-component';
import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import { type LanguageEntry, observable } from 'corvane-utils';
import dayjs from 'dayjs';
import type { ReactNode } from 'react';
import { type AppLanguage, AppLanguageContext } from '#web/hooks/index.ts';
import { type Catalogue, getLanguageResource, type KitLocale } from './appLanguageResource.ts';
import { convertLangToDateLocale, patchDateLocale } from './dateLocale.ts';

type AppLanguageOptions = {
  language: string;
  supportedLanguages: readonly LanguageEntry[];
  addCatalogue: (lang: string, catalogue: Catalogue) => void;
  /** Switches the page's texts. */
  changeCatalogueLanguage: (lang: string) => void;
  /** Changes the language of the whole application through the host. */
  changeAppLanguage: AppLanguage['changeAppLanguage'];
  /** Called with each new language once the page uses it. */
  postChangeLanguage?: (lang: string) => void;
};

/** The page then shows the English texts, which is better than none. */
function reportFailure(error: unknown): undefined {
  console.error("A language can't be loaded", error);
  return undefined;
}

/** Keeps everything on a page that depends on the language on the same one. */
export function createAppLanguageProvider({
  language,
  supportedLanguages,
  addCatalogue,
  changeCatalogueLanguage,
  changeAppLanguage,
  postChangeLanguage,
}: AppLanguageOptions) {
  const describe = (key: string): AppLanguage => {
    const entry = supportedLanguages.find((supported) => supported.key === key);
    return { current: { language: entry ?? { key, name: key } }, changeAppLanguage };
  };
  const state = observable<{ value: AppLanguage; kitLocale?: KitLocale } | undefined>(undefined);
  let lastSynced = language;

  /** Resolves to false if another language was requested in the meantime. */
  async function applyLanguage(lang: string): Promise<boolean> {
    const resource = getLanguageResource(lang);
    const [catalogue, kitLocale] = await Promise.all([
      resource?.loadCatalogue().catch(reportFailure),
      resource?.loadLocale().catch(reportFailure),
    ]);
    if (lang !== lastSynced) return false;
    if (catalogue) addCatalogue(lang, catalogue);
    patchDateLocale(lang);
    dayjs.locale(convertLangToDateLocale(lang));
    document.documentElement.lang = convertToRFC5646LanguageFormat(lang);
    changeCatalogueLanguage(lang);
    state.setValue({ value: describe(lang), kitLocale });
    return true;
  }
  void applyLanguage(language);

  return {
    /** Follows a language change of the host. */
    async syncExternalLanguage(lang: string) {
      // A switch re-renders the whole page.
      if (lang === lastSynced) return;
      lastSynced = lang;
      if (await applyLanguage(lang)) postChangeLanguage?.(lang);
    },
    /** Renders nothing until the first locale has loaded, so that nothing flashes in English. */
    AppLanguageProvider({ children }: { children: ReactNode }) {
      const current = useObservable(state);
      if (!current) return null;
      return (
        <AppLanguageContext value={current.value}>
          <KitLocaleContext value={current.kitLocale}>{children}</KitLocaleContext>
        </AppLanguageContext>
      );
    },
  };
}
