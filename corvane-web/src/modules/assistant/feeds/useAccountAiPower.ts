import { useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import type { AiPower } from '#web/service/assistant/index.ts';
import { useGetAcceptLanguage } from '../streams/useGetAcceptLanguage.ts';
import { useCorvaneAiPower } from './useCorvaneAiPower.ts';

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
