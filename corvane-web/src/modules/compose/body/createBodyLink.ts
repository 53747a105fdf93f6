import { observable } from 'corvane-utils';
import { getPageMemory } from '../composer/pageMemory.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { type EditorRef, waitForPendingEditorChanges } from './waitForPendingEditorChanges.ts';

export type BodyLink = ReturnType<typeof createBodyLink>;

/** Carries the body from the editor, where it lives, into the composer. Typing never reads it. */
export function createBodyLink(composer: Composer, editorRef: EditorRef) {
  const isDirty = observable(false);
  let lastEditTime = Number.NEGATIVE_INFINITY;

  /** False if there is no body to read. */
  function syncEditorContent(): boolean {
    const editor = editorRef.current;
    // Right after a switch to or from plain text, the other editor is still mounted.
    const isHtml = composer.value.mailData.body.contentType === 'html';
    const content = isHtml === Boolean(editor?.getRoot) ? editor?.getContent() : undefined;
    if (content === undefined) return false;
    if (composer.setBodyContent(content).isOk()) {
      editor?.cleanDirty?.();
      isDirty.setValue(false);
    }
    return true;
  }

  /** An untouched body is left alone: the editor would write it differently, which counts as an edit. */
  function syncIfEdited(): void {
    if (Number.isFinite(lastEditTime)) syncEditorContent();
  }

  function markEdited(): void {
    lastEditTime = performance.now();
    isDirty.setValue(true);
  }

  /** Waits for pending cuts and image uploads, and then writes an edited body. */
  async function flush({ timeoutMs }: { timeoutMs?: number } = {}): Promise<void> {
    await waitForPendingEditorChanges(editorRef, timeoutMs);
    syncIfEdited();
  }

  return {
    editorRef,
    /** Whether the editor holds edits that the composer lacks. */
    isDirty,
    markEdited,
    getLastEditTime: () => lastEditTime,
    syncEditorContent,
    syncIfEdited,

    flush,

    /** Leaves the body and the place of the caret to the window that the composer moves to. */
    async handOver(): Promise<void> {
      await flush();
      getPageMemory(composer).caretOffset = editorRef.current?.getCaretOffset?.();
    },

    /** Inserts at the caret. Does nothing in plain text. */
    insertHtml(html: string): void {
      const editor = editorRef.current;
      if (!editor?.insertHtml) return;
      editor.focus?.();
      editor.insertHtml(html);
      markEdited();
    },
  };
}
