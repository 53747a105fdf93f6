import type { ConfigProviderProps } from 'antd';
import enUS from 'antd/es/locale/en_US.js';
import esES from 'antd/es/locale/es_ES.js';
import frFR from 'antd/es/locale/fr_FR.js';
import idID from 'antd/es/locale/id_ID.js';
import jaJP from 'antd/es/locale/ja_JP.js';
import koKR from 'antd/es/locale/ko_KR.js';
import msMY from 'antd/es/locale/ms_MY.js';
import ptBR from 'antd/es/locale/pt_BR.js';
import ptPT from 'antd/es/locale/pt_PT.js';
import ruRU from 'antd/es/locale/ru_RU.js';
import thTH from 'antd/es/locale/th_TH.js';
import trTR from 'antd/es/locale/tr_TR.js';
import viVN from 'antd/es/locale/vi_VN.js';
import zhCN from 'antd/es/locale/zh_CN.js';
import zhHK from 'antd/es/locale/zh_HK.js';
import zhTW from 'antd/es/locale/zh_TW.js';
import { en } from '#web/translations/en/index.ts';

export type Catalogue = Readonly<Record<string, string>>;

type LanguageResource = {
  /** The page's texts; what is missing shows in English. */
  catalogue: Catalogue;
  /** The texts and formats of the component library. */
  kitLocale: NonNullable<ConfigProviderProps['locale']>;
};

/** What each application language brings, by its key. */
export const appLanguageResource: Readonly<Record<string, LanguageResource>> = {
  zh_CN: { catalogue: {}, kitLocale: zhCN },
  zh_TW: { catalogue: {}, kitLocale: zhTW },
  en: { catalogue: en, kitLocale: enUS },
  pt_PT: { catalogue: {}, kitLocale: ptPT },
  zh_HK: { catalogue: {}, kitLocale: zhHK },
  ja_JP: { catalogue: {}, kitLocale: jaJP },
  vi_VN: { catalogue: {}, kitLocale: viVN },
  fr_FR: { catalogue: {}, kitLocale: frFR },
  ru_RU: { catalogue: {}, kitLocale: ruRU },
  ko_KR: { catalogue: {}, kitLocale: koKR },
  es_419: { catalogue: {}, kitLocale: esES },
  tr_TR: { catalogue: {}, kitLocale: trTR },
  pt_BR: { catalogue: {}, kitLocale: ptBR },
  ms_MY: { catalogue: {}, kitLocale: msMY },
  id_ID: { catalogue: {}, kitLocale: idID },
  th_TH: { catalogue: {}, kitLocale: thTH },
};
