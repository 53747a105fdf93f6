import { ConfigProvider } from 'antd';
import { useObservable } from 'corvane-component';
import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import { type LanguageEntry, observable } from 'corvane-utils';
import dayjs from 'dayjs';
import type { ReactNode } from 'react';
import { type AppLanguage, AppLanguageContext } from '#web/hooks/index.ts';
import { appLanguageResource } from './appLanguageResource.ts';
import { convertLangToDateLocale } from './dateLocale.ts';

type AppLanguageOptions = {
  language: string;
  supportedLanguages: readonly LanguageEntry[];
  /** Switches the page's texts. */
  changeCatalogueLanguage: (lang: string) => void;
  /** Asks the host for another language of the whole application. */
  changeAppLanguage: AppLanguage['changeAppLanguage'];
  /** Hears of each new language once the page speaks it. */
  postChangeLanguage?: (lang: string) => void;
};

/** Keeps everything on a page that depends on the language on the same one. */
export function createAppLanguageProvider({
  language,
  supportedLanguages,
  changeCatalogueLanguage,
  changeAppLanguage,
  postChangeLanguage,
}: AppLanguageOptions) {
  const describe = (key: string): AppLanguage => {
    const entry = supportedLanguages.find((supported) => supported.key === key);
    return { current: { language: entry ?? { key, name: key } }, changeAppLanguage };
  };
  const appLanguage = observable(describe(language));

  function applyLanguage(lang: string) {
    dayjs.locale(convertLangToDateLocale(lang));
    document.documentElement.lang = convertToRFC5646LanguageFormat(lang);
    changeCatalogueLanguage(lang);
  }
  applyLanguage(language);

  return {
    /** Brings the page onto a language that the host has changed to. */
    syncExternalLanguage(lang: string) {
      // A switch draws the whole page anew.
      if (lang === appLanguage.getValue().current.language.key) return;
      applyLanguage(lang);
      appLanguage.setValue(describe(lang));
      postChangeLanguage?.(lang);
    },
    AppLanguageProvider({ children }: { children: ReactNode }) {
      const value = useObservable(appLanguage);
      const { kitLocale } = appLanguageResource[value.current.language.key] ?? {};
      return (
        <AppLanguageContext value={value}>
          <ConfigProvider locale={kitLocale}>{children}</ConfigProvider>
        </AppLanguageContext>
      );
    },
  };
}
