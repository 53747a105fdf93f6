import dayjs from 'dayjs';

const localeByLanguage: Readonly<Record<string, string>> = {
  zh_CN: 'zh-cn',
  zh_TW: 'zh-tw',
  zh_HK: 'zh-hk',
  pt_PT: 'pt',
  pt_BR: 'pt-br',
  ja_JP: 'ja',
  vi_VN: 'vi',
  fr_FR: 'fr',
  ru_RU: 'ru',
  ko_KR: 'ko',
  es_419: 'es',
  tr_TR: 'tr',
  ms_MY: 'ms',
  id_ID: 'id',
  th_TH: 'th',
};

/** The date library's locale for an application language. */
export function convertLangToDateLocale(lang: string): string {
  return localeByLanguage[lang] ?? 'en';
}

const capitalize = (name: string) => name.charAt(0).toLocaleUpperCase('pt') + name.slice(1);

/** Corrects date names that readers of a language would find odd. Its locale must be loaded. */
export function patchDateLocale(lang: string): void {
  const name = convertLangToDateLocale(lang);
  const locale = dayjs.Ls[name];
  if (!locale) return;
  const changes: Partial<typeof locale> = {};
  if (lang === 'ru_RU') {
    changes.weekdaysShort = locale.weekdaysMin;
  } else if (lang === 'tr_TR') {
    changes.weekdaysShort = ['Paz', 'Pzt', 'Sal', 'Çar', 'Per', 'Cum', 'Cmt'];
  } else if (lang === 'zh_HK') {
    changes.weekdaysShort = locale.weekdays;
  } else if (lang === 'pt_PT') {
    // Capitals are usual in Macau.
    changes.weekdays = locale.weekdays?.map(capitalize);
    changes.weekdaysShort = locale.weekdaysShort?.map(capitalize);
    changes.months = locale.months?.map(capitalize);
    changes.monthsShort = locale.monthsShort?.map(capitalize);
  }
  Object.assign(locale, changes);
}
