/*
 * Turns the language code that a system reports into one of the supported entries. The code goes
 * through the alias table first, then an exact key match, then the fallback language, and the
 * first entry ends the search.
 */
import type { LanguageEntry } from 'corvane-utils';

/** Application languages for codes that systems report, written with an underscore. */
const languageAliasesMap: Readonly<Record<string, string>> = {
  en_AU: 'en',
  en_CA: 'en',
  en_GB: 'en',
  en_US: 'en',
  es: 'es_419',
  es_ES: 'es_419',
  es_MX: 'es_419',
  fr: 'fr_FR',
  id: 'id_ID',
  ja: 'ja_JP',
  ko: 'ko_KR',
  ms: 'ms_MY',
  pt: 'pt_PT',
  ru: 'ru_RU',
  th: 'th_TH',
  tr: 'tr_TR',
  vi: 'vi_VN',
  zh: 'zh_CN',
  zh_Hans: 'zh_CN',
  'zh_Hans-CN': 'zh_CN',
  zh_Hant: 'zh_TW',
  'zh_Hant-HK': 'zh_HK',
  'zh_Hant-TW': 'zh_TW',
  zh_MO: 'zh_HK',
  zh_SG: 'zh_CN',
};

/** Finds the supported language that serves a system language best. */
export function resolveSystemLanguage<Language extends Pick<LanguageEntry, 'key'>>({
  systemLanguage = '',
  supportedLanguages,
  fallbackLanguage,
}: {
  systemLanguage?: string;
  supportedLanguages: readonly [Language, ...Language[]];
  fallbackLanguage?: string;
}): Language {
  // Only the first hyphen is replaced: 'zh-Hans-CN' becomes 'zh_Hans-CN', which is how the alias
  // table spells it, and gives 'zh_CN'.
  const code = systemLanguage.replace('-', '_');
  const find = (key: string | undefined) =>
    supportedLanguages.find((language) => language.key === key);
  return find(languageAliasesMap[code] ?? code) ?? find(fallbackLanguage) ?? supportedLanguages[0];
}
