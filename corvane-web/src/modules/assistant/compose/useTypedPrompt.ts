import { useEffect } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import type { ComposeAssistantPlaceProps } from '#web/service/contributions/index.ts';
import { useKeptPrompt } from '../panel/useKeptPrompt.ts';

export type TypedPrompt = ReturnType<typeof useKeptPrompt>['prompt'];

/**
 * Holds what the user has typed for the assistant. If the window closes before the mail is sent, the
 * next one for the same mail finds it again.
 */
export function useTypedPrompt(composer: ComposeAssistantPlaceProps['composer']): TypedPrompt {
  const { mailSDK } = useCoreSDK();
  const { prompt } = useKeptPrompt(() => {
    if (!composer.isActive) return [];
    const { composeId, composeKey } = composer;
    // Each save gives a draft a new id, and a window that comes back may know an earlier one.
    const saved = mailSDK.getDraftSessionService().listDraftMailIds(composeId);
    const { draftMailId = saved.at(-1) } = composer.value.draftInfo;
    // A mail that has no draft yet is known by the mail that it answers, if any.
    const option = composer.getSendMailOption();
    const origin = option && 'replyMailId' in option ? option.replyMailId : 'new';
    return [composeKey, ...(draftMailId ? [draftMailId, ...saved] : [origin])];
  });
  const { noteKeys } = prompt;
  useEffect(() => composer.onUpdate(noteKeys), [composer, noteKeys]);
  return prompt;
}
