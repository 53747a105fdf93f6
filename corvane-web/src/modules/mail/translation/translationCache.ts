import type { TranslationRequest } from './translationTypes.ts';

export interface CachedTranslation {
  /** Translated HTML by segment id without the run prefix. */
  bodySegments: ReadonlyMap<string, string>;
  subject?: string;
}

type Key = TranslationRequest & { sourceSubject?: string };

const maxEntries = 10;
const keyFields = ['targetLanguage', 'sourceLanguage', 'isHtml', 'sourceSubject', 'body'] as const;
const caches = new WeakMap<object, { key: Key; translation: CachedTranslation }[]>();

/** An account's latest complete translations; they last as long as `account` does. */
export function getTranslationCache(account: object) {
  const entries = caches.get(account) ?? [];
  caches.set(account, entries);
  return {
    get: (key: Key) =>
      entries.find((entry) => keyFields.every((field) => entry.key[field] === key[field]))
        ?.translation,
    set(key: Key, translation: CachedTranslation) {
      entries.unshift({ key, translation });
      entries.splice(maxEntries);
    },
  };
}
