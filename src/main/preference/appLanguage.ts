import type { EitherResult } from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { PageParams } from '#common/pageParams/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { getPreferredAppLanguage } from './getPreferredAppLanguage.ts';
import type { createPreferenceFile } from './preferenceFile.ts';

/** The application's language, which the user can change at any time. */
export interface AppLanguage {
  /** Returns the main process's texts, always in the present language. */
  readonly t: TFunction;
  /** What every page is told of the language. */
  getPageParams(): PageParams;
  /** Changes the language for now and for all later starts. */
  changeLanguage(language: string): Promise<EitherResult<unknown>>;
  /** Returns an unsubscribe function. */
  onChange(listener: () => void): () => void;
}

/** Uses the language that the user has chosen, else the one nearest to the system's. */
export async function createAppLanguage(
  preferenceFile: ReturnType<typeof createPreferenceFile>,
  preferredSystemLanguages: readonly string[],
): Promise<AppLanguage> {
  const { supportedLangs } = customConfiguration;
  const stored = await preferenceFile.read();
  const translation = createTranslation(
    getPreferredAppLanguage({
      supportedLanguage: supportedLangs,
      preferredSystemLanguages,
      storedLanguage: stored?.language,
    }),
  );
  return {
    t: translation.t,
    getPageParams: () => ({ language: translation.language, supportedLangs }),
    onChange(listener) {
      translation.on('languageChanged', listener);
      return () => translation.off('languageChanged', listener);
    },
    async changeLanguage(language) {
      const written = await preferenceFile.write({ ...(await preferenceFile.read()), language });
      if (written.isOk()) await translation.changeLanguage(language);
      return written;
    },
  };
}
