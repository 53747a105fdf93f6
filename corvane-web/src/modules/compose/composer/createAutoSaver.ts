import type { BodyLink } from '../body/createBodyLink.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { createTypingPause, longestGapMs } from './createTypingPause.ts';

export const autoSaveIntervalMs = 5000;

/** A slow image upload must not keep the text from being saved. */
const editorWaitMs = 3000;

/** Equal part by part while the composer has the same mail. */
export function describeContent(composer: Composer): unknown[] {
  const { draftMailId: _, ...fields } = composer.getDraftMailData();
  const { attachments } = composer.value;
  return [...Object.values(fields), attachments.map(({ id, status }) => id + status).join()];
}

/** Decides when a compose saves itself. */
export function createAutoSaver(composer: Composer, body: BodyLink) {
  let isPreparing = false;
  const typingPause = createTypingPause(body.getLastEditTime);
  let lastAttempt: { at: number; content: unknown[] } | undefined;

  return {
    applies(): boolean {
      if (isPreparing || !composer.isActive) return false;
      if (composer.checkSetMailFieldStatus('body').isErr()) return false;
      return typingPause.isOver();
    },

    /** Lets the next save through, though nothing has changed since the last one failed. */
    forgetAttempt(): void {
      lastAttempt = undefined;
    },

    /** Brings the editor's body into the composer, and tells whether a save should follow. */
    async prepare(): Promise<boolean> {
      isPreparing = true;
      try {
        await body.flush({ timeoutMs: editorWaitMs });
      } finally {
        isPreparing = false;
      }
      typingPause.restart();
      if (!composer.hasUnsavedChanges()) return false;

      // While offline or uploading, a compose stays unsaved however often it is saved.
      const now = performance.now();
      const content = describeContent(composer);
      const isRepeat =
        lastAttempt !== undefined &&
        now - lastAttempt.at < longestGapMs &&
        content.every((part, index) => part === lastAttempt?.content[index]);
      if (!isRepeat) lastAttempt = { at: now, content };
      return !isRepeat;
    },
  };
}
