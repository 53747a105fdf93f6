import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import { useEffect, useMemo } from 'react';
import { autoSaveIntervalMs, createTypingPause } from './composeViews.ts';
import type { EventBody } from './useEventBody.ts';

/** A slow image upload must not keep the text from being backed up. */
const editorWaitMs = 1000;

/**
 * Keeps an unsaved event on this computer, so that it survives a crash. Returns a function that does
 * it at once, and resolves to whether there are unsaved changes.
 */
export function useEventBackup(
  model: ComposeEventReactiveModel,
  body: EventBody,
  isUnsaved: boolean,
): () => Promise<boolean> {
  const backUp = useMemo(
    () => async () => {
      await body.flush({ timeoutMs: editorWaitMs });
      return model.backUp();
    },
    [model, body],
  );
  useEffect(() => {
    if (!isUnsaved) return;
    const typingPause = createTypingPause(body.getLastEditTime);
    const timer = setInterval(() => {
      if (!typingPause.isOver()) return;
      typingPause.restart();
      void backUp();
    }, autoSaveIntervalMs);
    return () => clearInterval(timer);
  }, [isUnsaved, body, backUp]);
  return backUp;
}
