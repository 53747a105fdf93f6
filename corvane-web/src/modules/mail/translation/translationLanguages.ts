export const autoDetectSourceLanguage = 'auto';

/** The translator's code for each language of the application. */
export const appLangToTranslationLangMap: Readonly<Record<string, string | undefined>> = {
  en: 'en',
  es_419: 'es',
  fr_FR: 'fr',
  id_ID: 'id',
  ja_JP: 'ja',
  ko_KR: 'ko',
  ms_MY: 'ms',
  pt_BR: 'pt',
  pt_PT: 'pt',
  ru_RU: 'ru',
  th_TH: 'th',
  tr_TR: 'tr',
  vi_VN: 'vi',
  zh_CN: 'zh',
  zh_HK: 'zh-tw',
  zh_TW: 'zh-tw',
};
