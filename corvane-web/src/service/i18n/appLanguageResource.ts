import type { ConfigProviderProps } from 'antd';
import enUS from 'antd/es/locale/en_US.js';
import { en } from '#web/translations/en/index.ts';

export type Catalogue = Readonly<Record<string, string>>;

/** The texts and formats of the component library. */
export type KitLocale = NonNullable<ConfigProviderProps['locale']>;

type LanguageResource = {
  /** Missing texts fall back to English. */
  catalogue: Catalogue;
  /** Registers the date library's locale and resolves to the component library's. */
  loadLocale(): Promise<KitLocale>;
};

function untranslated(
  importLocales: () => [kit: Promise<{ default: KitLocale }>, dates: Promise<unknown>],
): LanguageResource {
  return { catalogue: {}, loadLocale: async () => (await Promise.all(importLocales()))[0].default };
}

/** A page loads only the locale that it uses. */
export const appLanguageResource: Readonly<Record<string, LanguageResource>> = {
  zh_CN: untranslated(() => [import('antd/es/locale/zh_CN.js'), import('dayjs/locale/zh-cn.js')]),
  zh_TW: untranslated(() => [import('antd/es/locale/zh_TW.js'), import('dayjs/locale/zh-tw.js')]),
  en: { catalogue: en, loadLocale: async () => enUS },
  pt_PT: untranslated(() => [import('antd/es/locale/pt_PT.js'), import('dayjs/locale/pt.js')]),
  zh_HK: untranslated(() => [import('antd/es/locale/zh_HK.js'), import('dayjs/locale/zh-hk.js')]),
  ja_JP: untranslated(() => [import('antd/es/locale/ja_JP.js'), import('dayjs/locale/ja.js')]),
  vi_VN: untranslated(() => [import('antd/es/locale/vi_VN.js'), import('dayjs/locale/vi.js')]),
  fr_FR: untranslated(() => [import('antd/es/locale/fr_FR.js'), import('dayjs/locale/fr.js')]),
  ru_RU: untranslated(() => [import('antd/es/locale/ru_RU.js'), import('dayjs/locale/ru.js')]),
  ko_KR: untranslated(() => [import('antd/es/locale/ko_KR.js'), import('dayjs/locale/ko.js')]),
  es_419: untranslated(() => [import('antd/es/locale/es_ES.js'), import('dayjs/locale/es.js')]),
  tr_TR: untranslated(() => [import('antd/es/locale/tr_TR.js'), import('dayjs/locale/tr.js')]),
  pt_BR: untranslated(() => [import('antd/es/locale/pt_BR.js'), import('dayjs/locale/pt-br.js')]),
  ms_MY: untranslated(() => [import('antd/es/locale/ms_MY.js'), import('dayjs/locale/ms.js')]),
  id_ID: untranslated(() => [import('antd/es/locale/id_ID.js'), import('dayjs/locale/id.js')]),
  th_TH: untranslated(() => [import('antd/es/locale/th_TH.js'), import('dayjs/locale/th.js')]),
};
