import dayjs from 'dayjs';
import 'dayjs/locale/es.js';
import 'dayjs/locale/fr.js';
import 'dayjs/locale/id.js';
import 'dayjs/locale/ja.js';
import 'dayjs/locale/ko.js';
import 'dayjs/locale/ms.js';
import pt from 'dayjs/locale/pt.js';
import 'dayjs/locale/pt-br.js';
import 'dayjs/locale/ru.js';
import 'dayjs/locale/th.js';
import 'dayjs/locale/tr.js';
import 'dayjs/locale/vi.js';
import 'dayjs/locale/zh-cn.js';
import 'dayjs/locale/zh-hk.js';
import 'dayjs/locale/zh-tw.js';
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

/** Begins Portuguese date names with capitals, as Macau wants them. */
export function patchPortugueseDateLocale(): void {
  dayjs.extend(updateLocale);
  dayjs.updateLocale('pt', {
    weekdays: pt.weekdays?.map(capitalize),
    weekdaysShort: pt.weekdaysShort?.map(capitalize),
    months: pt.months?.map(capitalize),
    monthsShort: pt.monthsShort?.map(capitalize),
  });
}
