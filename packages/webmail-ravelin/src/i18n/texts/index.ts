/*
 * Bundles the English texts with the code, so they are ready at once, and gives each other locale
 * a function that imports its texts on demand. The `Record` type makes the compiler refuse a
 * locale without an importer. A caller finds the texts under `default` of the resolved module.
 */
import type { Locale, LocaleTexts } from '../languageTags.ts';
import en_US from './en_US.json' with { type: 'json' };

export const texts: LocaleTexts = { en_US };

/** Each language's texts load only when they are needed. */
export const textImporters: Record<
  Exclude<Locale, 'en_US'>,
  () => Promise<{ default: Record<string, string> }>
> = {
  es_419: () => import('./es_419.json'),
  fr_FR: () => import('./fr_FR.json'),
  id_ID: () => import('./id_ID.json'),
  ja_JP: () => import('./ja_JP.json'),
  ko_KR: () => import('./ko_KR.json'),
  ms_MY: () => import('./ms_MY.json'),
  pt_BR: () => import('./pt_BR.json'),
  pt_PT: () => import('./pt_PT.json'),
  ru_RU: () => import('./ru_RU.json'),
  th_TH: () => import('./th_TH.json'),
  tr_TR: () => import('./tr_TR.json'),
  vi_VN: () => import('./vi_VN.json'),
  zh_CN: () => import('./zh_CN.json'),
  zh_HK: () => import('./zh_HK.json'),
  zh_TW: () => import('./zh_TW.json'),
};
