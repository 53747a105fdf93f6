import { useEffect, useEffectEvent } from 'react';
import { waitForNextPause, waitForTypingPause } from '#web/utils/index.ts';
import type { BodyLink } from '../body/createBodyLink.ts';
import { isSendRunning } from '../composer/composerOwnership.ts';
import { getPageMemory } from '../composer/pageMemory.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/**
 * Adds the default signature to a mail that has started without, since it took too long to load. Where it
 * would do harm now, it waits: right after an undo, in the HTML source, or while the mail is being sent.
 */
export function useLateSignature(composer: Composer, body: BodyLink, isLeaving: boolean): void {
  // What leaves is what the user has seen.
  const isOpen = useEffectEvent(() => !isLeaving && !isSendRunning(composer));
  useEffect(() => {
    const memory = getPageMemory(composer);
    let isCurrent = true;
    const isMissing = () => isCurrent && composer.isActive && !memory.isSignatureSettled;
    void composer.lateSignature.then(async (late) => {
      await waitForTypingPause();
      while (isMissing()) {
        await body.editorRef.current?.waitForComposition?.();
        if (isMissing() && isOpen() && body.addSignature(late)) memory.isSignatureSettled = true;
        else await waitForNextPause();
      }
    });
    return () => {
      isCurrent = false;
    };
  }, [composer, body]);
}
