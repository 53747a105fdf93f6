import dayjs from 'dayjs';
import updateLocale from 'dayjs/plugin/updateLocale.js';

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

/** Begins Portuguese date names with capitals, as is usual in Macau. The locale must be loaded. */
export function patchPortugueseDateLocale(): void {
  const pt = dayjs.Ls.pt;
  if (!pt) return;
  dayjs.extend(updateLocale);
  dayjs.updateLocale('pt', {
    weekdays: pt.weekdays?.map(capitalize),
    weekdaysShort: pt.weekdaysShort?.map(capitalize),
    months: pt.months?.map(capitalize),
    monthsShort: pt.monthsShort?.map(capitalize),
  });
}
