/*
 * Supplies the kit's few texts and the date library's locale names, both chosen by the locale of
 * the nearest context. `getT` also works outside components, with the locale passed in. Each
 * locale gets a translator of its own, apart from any i18next setup of the application.
 */
import { createInstance } from 'i18next';
import { useContext } from 'react';
import { defaultLocale, LocaleContext } from '../theme/locale.ts';

const texts = {
  'zh-CN': { ok: '确定', cancel: '取消', close: '关闭' },
  'zh-TW': { ok: '確定', cancel: '取消', close: '關閉' },
  'zh-HK': { ok: '確定', cancel: '取消', close: '關閉' },
  en: { ok: 'OK', cancel: 'Cancel', close: 'Close' },
  ja: { ok: 'OK', cancel: 'キャンセル', close: '閉じる' },
};

/** The library looks for "zh_CN" under "zh" too. */
const resources = Object.fromEntries(
  Object.entries({ ...texts, zh: texts['zh-CN'] }).flatMap(([locale, translation]) => [
    [locale, { translation }],
    [locale.replace('-', '_'), { translation }],
  ]),
);

type Translate = (key: keyof typeof texts.en) => string;

/**
 * Keeps one translator per locale string, so repeated renders get the same function and set up
 * nothing again.
 */
const cache = new Map<string, Translate>();

/** The translations of the kit's own texts. */
export function getT(locale: string): Translate {
  const cached = cache.get(locale);
  if (cached) return cached;
  const instance = createInstance();
  // With `initAsync: false` the texts are ready when `init` returns, so `t` can be used at once. A
  // locale without texts, such as "fr", gets those of `defaultLocale`.
  void instance.init({ lng: locale, fallbackLng: defaultLocale, resources, initAsync: false });
  // The library's own type knows the keys of the application's texts only.
  const translate = instance.t as unknown as Translate;
  cache.set(locale, translate);
  return translate;
}

export const useT = (): Translate => getT(useContext(LocaleContext) ?? defaultLocale);

const dateLocales: Readonly<Record<string, string>> = {
  'zh-CN': 'zh-cn',
  zh_CN: 'zh-cn',
  'zh-TW': 'zh-tw',
  zh_TW: 'zh-tw',
  'zh-HK': 'zh-hk',
  zh_HK: 'zh-hk',
  ja: 'ja',
  ja_JP: 'ja',
  'ja-JP': 'ja',
  'en-US': 'en',
  en_US: 'en',
};

/** The date library's name of a locale. */
export function useDateLocale(locale?: string): string | undefined {
  const contextLocale = useContext(LocaleContext);
  const name = locale ?? contextLocale ?? defaultLocale;
  // `hasOwn` keeps out inherited names such as "constructor". A locale that isn't listed, plain
  // "en" for one, gives undefined.
  return Object.hasOwn(dateLocales, name) ? dateLocales[name] : undefined;
}
