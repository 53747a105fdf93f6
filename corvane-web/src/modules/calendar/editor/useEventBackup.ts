import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import { joinSubscriptions } from 'corvane-utils';
import { useEffect } from 'react';
import { useTypingBackup } from '#web/hooks/index.ts';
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
): () => Promise<boolean> {
  const noteEdit = useTypingBackup(async () => {
    const isUnsaved = await model.backUp(body.peekEdited());
    return !isUnsaved || model.value.hasLocalBackup;
  });
  useEffect(
    () => joinSubscriptions(model.onUpdate(noteEdit), body.onEdit(noteEdit)),
    [model, body, noteEdit],
  );
  return async () => {
    await body.flush({ timeoutMs: editorWaitMs });
    return model.backUp();
  };
}
