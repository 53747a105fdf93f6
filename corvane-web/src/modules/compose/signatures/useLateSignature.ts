import { useEffect } from 'react';
import { waitForTypingPause } from '#web/utils/index.ts';
import type { BodyLink } from '../body/createBodyLink.ts';
import { isSendRunning } from '../composer/composerOwnership.ts';
import { getPageMemory } from '../composer/pageMemory.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/** Adds the default signature to a mail that has started without, since it took too long to load. */
export function useLateSignature(composer: Composer, body: BodyLink): void {
  useEffect(() => {
    let isCurrent = true;
    void composer.lateSignature.then(async (late) => {
      await waitForTypingPause();
      await body.editorRef.current?.waitForComposition?.();
      const memory = getPageMemory(composer);
      if (!isCurrent || memory.isSignatureSettled) return;
      memory.isSignatureSettled = true;
      // What leaves is what the user has seen.
      if (composer.isActive && !isSendRunning(composer)) body.addSignature(late);
    });
    return () => {
      isCurrent = false;
    };
  }, [composer, body]);
}
