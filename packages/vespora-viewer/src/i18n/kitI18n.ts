import { createInstance, type InitOptions } from 'i18next';
import BrowserLanguageDetector from 'i18next-browser-languagedetector';
import { getStandardLanguage, Language, type LanguageKey } from './language.ts';
import { needShowVrexKey } from './pageLanguage.ts';
import type en from './texts/en_US.json';

export type TextKey = keyof typeof en;
export type TextResource = Partial<Record<LanguageKey, Readonly<Record<string, string>>>>;
type Translate = (key: string, values?: Record<string, string | number>) => string;

const defaultNamespace = 'translation';
const languageKeys = Object.values(Language).filter((value) => typeof value === 'string');
const toLanguageKey = (code: string) => Language[getStandardLanguage(code)];
const showKey: Translate = (key) => key;

/** The viewer's texts stay apart from those of the page around it. */
const i18n = createInstance().use(BrowserLanguageDetector);
const queue: { resource: TextResource; namespace: string }[] = [];
let isInitialized = false;
let translate = showKey;

/** `key` may name a namespace: "namespace:key". */
export const t = (key: TextKey | `${string}:${string}`, values?: Parameters<Translate>[1]) =>
  translate(key, values);

export const isI18nInitialized = () => isInitialized;

/** Without a code, starts in the browser's language. */
export function initI18n(code?: string, resource: TextResource = {}, options?: InitOptions): void {
  if (isInitialized) throw new Error('Do not repeat init i18n');
  isInitialized = true;
  const chineseFallbacks = ['zh_TW', 'zh_CN'];
  void i18n.init({
    initAsync: false,
    load: 'currentOnly',
    keySeparator: false,
    interpolation: { escapeValue: false },
    ...options,
    lng: code === undefined ? undefined : toLanguageKey(code),
    detection: { order: ['navigator'], caches: [], convertDetectedLanguage: toLanguageKey },
    fallbackLng: { zh_HK: chineseFallbacks, 'zh-HK': chineseFallbacks, default: ['en_US'] },
    resources: Object.fromEntries(
      languageKeys.map((key) => [key, { [defaultNamespace]: { ...resource[key] } }]),
    ),
  });

  for (const bundle of queue.splice(0)) addResourceBundle(bundle.resource, bundle.namespace);
  translate = needShowVrexKey()
    ? showKey
    : (key, values) => i18n.t(key, { defaultValue: key, replace: values });
}

/** Before `initI18n`, the bundle waits in a queue. */
export function addResourceBundle(resource: TextResource, namespace = defaultNamespace): void {
  if (!isInitialized) {
    queue.push({ resource, namespace });
    return;
  }
  for (const key of languageKeys) {
    if (resource[key]) i18n.addResourceBundle(key, namespace, resource[key]);
  }
}

/** Removes a namespace's texts and allows another `initI18n`. */
export function clear(namespace = defaultNamespace): void {
  translate = showKey;
  if (isInitialized) for (const key of languageKeys) i18n.removeResourceBundle(key, namespace);
  isInitialized = false;
}

export function changeLanguage(code: string): void {
  if (toLanguageKey(code) !== i18n.language) void i18n.changeLanguage(toLanguageKey(code));
}

export const getLanguageKey = () => toLanguageKey(i18n.language ?? '');

export function isChinese(
  { simplifiedOnly }: { simplifiedOnly?: boolean } = { simplifiedOnly: true },
) {
  return simplifiedOnly ? getLanguageKey() === 'zh_CN' : getLanguageKey().startsWith('zh_');
}
