import { type NumericValue, numericEnum } from '../model/enums.ts';

export const Language = numericEnum({
  zh_CN: 0,
  zh_TW: 1,
  zh_HK: 2,
  en_US: 3,
  ja_JP: 4,
  vi_VN: 5,
  th_TH: 6,
  ne_NP: 7,
  id_ID: 8,
  ms_MY: 9,
  ko_KR: 10,
  pt_PT: 11,
  pt_BR: 12,
  fr_FR: 13,
  ru_RU: 14,
  es_419: 15,
  tr_TR: 16,
});
export type Language = NumericValue<typeof Language>;
export type LanguageKey = (typeof Language)[Language];

const LANGUAGE_DICTIONARY = new Map<string, Language>([
  ['zh', Language.zh_CN],
  ['en', Language.en_US],
  ['zh_tw', Language.zh_TW],
  ['zh_hk', Language.zh_HK],
  ['zh_hant', Language.zh_TW],
  ['zh_hant_hk', Language.zh_HK],
  ['ja', Language.ja_JP],
  ['vi', Language.vi_VN],
  ['th', Language.th_TH],
  ['ne', Language.ne_NP],
  ['id', Language.id_ID],
  ['ms', Language.ms_MY],
  ['ko', Language.ko_KR],
  ['pt', Language.pt_PT],
  ['pt_br', Language.pt_BR],
  ['fr', Language.fr_FR],
  ['ru', Language.ru_RU],
  ['es', Language.es_419],
  ['tr', Language.tr_TR],
]);

/** Drops parts from the end of the array until the rest names a language. */
export function mapLanguage(parts: string[]): Language {
  for (; parts.length > 0; parts.pop()) {
    const language = LANGUAGE_DICTIONARY.get(parts.join('_'));
    if (language !== undefined) return language;
  }
  return Language.en_US;
}

export function getStandardLanguage(languageCode: string): Language {
  return mapLanguage(languageCode.toLowerCase().split(/[-_]/));
}
