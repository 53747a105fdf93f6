/*
 * Maps each application language to loaders for its texts, its component library locale and its
 * date locale. The keys of the map are the languages that can be loaded; getLanguageResource looks
 * one up from a plain string. Nothing but the English component locale is imported up front, and
 * the rest follows when a loader is called.
 */
import type { ConfigProviderProps } from 'antd';
import enUS from 'antd/es/locale/en_US.js';
import { keepEmailTogether } from './keepEmailTogether.ts';

/**
 * Keys are flat: "misctext.close" is one key, not a path, as initMessageCatalogues turns the
 * separators off.
 */
export type Catalogue = Readonly<Record<string, string>>;

/** The texts and formats of the component library. */
export type KitLocale = NonNullable<ConfigProviderProps['locale']>;

type LanguageResource = {
  loadCatalogue(): Promise<Catalogue>;
  /** Registers the date library's locale and resolves to the component library's. */
  loadLocale(): Promise<KitLocale>;
};

type Module<Value> = Promise<{ default: Value }>;

/**
 * Takes functions rather than promises because import() starts loading at once; bare promises
 * would fetch every language as soon as this module runs.
 */
function translated(
  importCatalogue: () => Module<Catalogue>,
  importLocales: () => [kit: Module<KitLocale>, dates: Promise<unknown>],
): LanguageResource {
  return {
    loadCatalogue: async () => keepEmailTogether((await importCatalogue()).default),
    // Waits for both imports, so the date locale is registered before patchDateLocale looks for
    // it. Only the first module's value is used. If either import fails, the whole call rejects.
    loadLocale: async () => (await Promise.all(importLocales()))[0].default,
  };
}

/** A page loads only the language that it uses. */
export const appLanguageResource = {
  en: {
    loadCatalogue: async () => (await import('#web/translations/en/index.ts')).en,
    // The date library has English built in, so there is nothing to register.
    loadLocale: async () => enUS,
  },
  zh_CN: translated(
    () => import('#web/translations/zh_CN.json'),
    () => [import('antd/es/locale/zh_CN.js'), import('dayjs/locale/zh-cn.js')],
  ),
  zh_TW: translated(
    () => import('#web/translations/zh_TW.json'),
    () => [import('antd/es/locale/zh_TW.js'), import('dayjs/locale/zh-tw.js')],
  ),
  pt_PT: translated(
    () => import('#web/translations/pt_PT.json'),
    () => [import('antd/es/locale/pt_PT.js'), import('dayjs/locale/pt.js')],
  ),
  zh_HK: translated(
    () => import('#web/translations/zh_HK.json'),
    () => [import('antd/es/locale/zh_HK.js'), import('dayjs/locale/zh-hk.js')],
  ),
  ja_JP: translated(
    () => import('#web/translations/ja_JP.json'),
    () => [import('antd/es/locale/ja_JP.js'), import('dayjs/locale/ja.js')],
  ),
  vi_VN: translated(
    () => import('#web/translations/vi_VN.json'),
    () => [import('antd/es/locale/vi_VN.js'), import('dayjs/locale/vi.js')],
  ),
  fr_FR: translated(
    () => import('#web/translations/fr_FR.json'),
    () => [import('antd/es/locale/fr_FR.js'), import('dayjs/locale/fr.js')],
  ),
  ru_RU: translated(
    () => import('#web/translations/ru_RU.json'),
    () => [import('antd/es/locale/ru_RU.js'), import('dayjs/locale/ru.js')],
  ),
  ko_KR: translated(
    () => import('#web/translations/ko_KR.json'),
    () => [import('antd/es/locale/ko_KR.js'), import('dayjs/locale/ko.js')],
  ),
  es_419: translated(
    () => import('#web/translations/es_419.json'),
    () => [import('antd/es/locale/es_ES.js'), import('dayjs/locale/es.js')],
  ),
  tr_TR: translated(
    () => import('#web/translations/tr_TR.json'),
    () => [import('antd/es/locale/tr_TR.js'), import('dayjs/locale/tr.js')],
  ),
  pt_BR: translated(
    () => import('#web/translations/pt_BR.json'),
    () => [import('antd/es/locale/pt_BR.js'), import('dayjs/locale/pt-br.js')],
  ),
  ms_MY: translated(
    () => import('#web/translations/ms_MY.json'),
    () => [import('antd/es/locale/ms_MY.js'), import('dayjs/locale/ms.js')],
  ),
  id_ID: translated(
    () => import('#web/translations/id_ID.json'),
    () => [import('antd/es/locale/id_ID.js'), import('dayjs/locale/id.js')],
  ),
  th_TH: translated(
    () => import('#web/translations/th_TH.json'),
    () => [import('antd/es/locale/th_TH.js'), import('dayjs/locale/th.js')],
  ),
} satisfies Record<string, LanguageResource>;

/**
 * The own-property check keeps inherited names such as "toString" from passing as languages. An
 * unlisted one such as "de_DE" gives undefined; applyLanguage then adds no catalogue, and the page
 * falls back to English texts.
 */
export const getLanguageResource = (language: string): LanguageResource | undefined =>
  Object.hasOwn(appLanguageResource, language)
    ? appLanguageResource[language as keyof typeof appLanguageResource]
    : undefined;
