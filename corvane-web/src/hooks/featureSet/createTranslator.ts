import type { EitherResult } from 'corvane-err-utils';
import { createLRUCachePromiseFn } from 'corvane-utils';
import type { CoreSDK } from '../host/coreSDK.tsx';

export type TranslatorLanguage = { language: string; name: string };

export interface Translator {
  supportedLanguages: () => Promise<EitherResult<readonly TranslatorLanguage[]>>;
  detectLanguage: (request: { text: string }) => Promise<EitherResult<string | undefined>>;
  /** Translates a whole body at once. */
  translate: (request: {
    body: string;
    isHtml: boolean;
    sourceLanguage: string;
    targetLanguage: string;
  }) => Promise<EitherResult<string>>;
}

export function createTranslator(requestClient: CoreSDK['requestClient']): Translator {
  return {
    async supportedLanguages() {
      const result = await requestClient.request('TranslatorListLanguages', {});
      return result.applyOnOk(({ languages }) => languages ?? []);
    },
    // Users return to their latest mails again and again.
    detectLanguage: createLRUCachePromiseFn({
      async promiseFn({ text }) {
        const result = await requestClient.request('TranslatorDetectLanguage', { text });
        return result.applyOnOk(({ language }) => language);
      },
      calcCacheKeyFn: ({ text }) => text,
      config: { maxSize: 50, maxAgeMs: 24 * 60 * 60 * 1000 },
    }),
    async translate(request) {
      const result = await requestClient.request('TranslatorTranslate', request);
      return result.applyOnOk(({ translatedBody }) => translatedBody);
    },
  };
}
