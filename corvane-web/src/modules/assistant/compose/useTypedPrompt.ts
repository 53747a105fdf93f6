import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { ComposeAssistantPlaceProps } from '#web/service/contributions/index.ts';

type Composer = ComposeAssistantPlaceProps['composer'];

/** Of closed compose windows. */
const typedPrompts = new Map<string, string>();

/** A mail that has no draft yet is known by the mail that it answers, if any. */
const getKey = (composer: Composer) =>
  composer.value.draftInfo.draftMailId ?? composer.getRepliedMailDetail()?.mailId ?? 'new';

/**
 * Holds what the user has typed for the assistant. If the window closes before the mail is sent, the
 * next one for the same mail finds it again.
 */
export function useTypedPrompt(composer: Composer): RefObject<string> {
  const typedPrompt = useRef('');
  // Before the closing tab ends its composer.
  useLayoutEffect(() => {
    const key = getKey(composer);
    typedPrompt.current = typedPrompts.get(key) ?? '';
    typedPrompts.delete(key);
    return () => {
      if (typedPrompt.current && composer.isActive) {
        typedPrompts.set(getKey(composer), typedPrompt.current);
      }
    };
  }, [composer]);
  return typedPrompt;
}
