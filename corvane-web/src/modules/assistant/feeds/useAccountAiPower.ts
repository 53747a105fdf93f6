import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import { useCallback } from 'react';
import { useAppLanguage, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import type { AiPower } from '#web/service/assistant/index.ts';
import { useCorvaneAiPower } from './useCorvaneAiPower.ts';

export function useGetAcceptLanguage() {
  const language = useAppLanguage().current.language.key;
  return useCallback(async () => convertToRFC5646LanguageFormat(language), [language]);
}

/** What the assistant can write for the current account; undefined when it is off there. */
export function useAccountAiPower(): AiPower | undefined {
  const { accountEndpoint, accessTokenManager } = useCoreSDK();
  const aiPower = useCorvaneAiPower({
    apiHostPrefix: accountEndpoint.apiOrigin,
    accessTokenManager,
    getAcceptLanguage: useGetAcceptLanguage(),
  });
  return useFeatureSet().enableAiWriting ? aiPower : undefined;
}
