import type { CoreSDK } from '../host/coreSDK.tsx';
import type { Translator } from './FeatureSet.ts';

export function createTranslator(requestClient: CoreSDK['requestClient']): Translator {
  return {
    async supportedLanguages() {
      const result = await requestClient.request('TranslatorListLanguages', {});
      return result.applyOnOk(({ languages }) => languages ?? []);
    },
    async detectLanguage({ text }) {
      const result = await requestClient.request('TranslatorDetectLanguage', { text });
      return result.applyOnOk(({ language }) => language);
    },
    async translate(request) {
      const result = await requestClient.request('TranslatorTranslate', request);
      return result.applyOnOk(({ translatedBody }) => translatedBody);
    },
  };
}
