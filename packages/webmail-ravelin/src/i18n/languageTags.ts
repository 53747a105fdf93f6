/** Each locale of the kit's texts, with all tags that stand for it. */
export const languageTags = {
  zh_CN: ['zh-CN', 'zh_CN', 'zh', 'zh_cn', 'zh-Hans', 'zh_Hans'],
  en_US: ['en_US', 'en-US', 'en'],
  zh_TW: ['zh_TW', 'zh-TW', 'zh-Hant', 'zh_Hant'],
  zh_HK: ['zh-HK', 'zh_HK'],
  ja_JP: ['ja', 'ja-jp', 'ja_JP', 'ja-JP'],
  pt_PT: ['pt', 'pt-pt', 'pt_PT', 'pt-PT'],
  vi_VN: ['vi', 'vi_VN', 'vi-VN'],
  fr_FR: ['fr', 'fr_FR', 'fr-FR'],
  ru_RU: ['ru', 'ru_RU', 'ru-RU'],
  ko_KR: ['ko', 'ko_KR', 'ko-KR'],
  es_419: ['es', 'es_419', 'es-419', 'es_LA', 'es-LA'],
  tr_TR: ['tr', 'tr_TR', 'tr-TR'],
  pt_BR: ['pt-BR', 'pt_BR'],
  ms_MY: ['ms', 'ms_MY', 'ms-MY'],
  id_ID: ['id', 'id_ID', 'id-ID'],
  th_TH: ['th', 'th_TH', 'th-TH'],
} as const;

/**
 * Follows the keys above, so adding an entry there extends this type too.
 */
export type Locale = keyof typeof languageTags;

/**
 * Any locale may be left out. Texts given for `es_419` are registered under each of its tags, so
 * `es-LA` finds them as well.
 */
export type LocaleTexts = Partial<Record<Locale, Record<string, string>>>;
