import { observable } from 'corvane-utils';
import { leaveCaret } from '../composer/pageMemory.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { type EditorRef, waitForPendingEditorChanges } from './waitForPendingEditorChanges.ts';

export type BodyLink = ReturnType<typeof createBodyLink>;

/** Carries the body from the editor, where it lives, into the composer. Typing never reads it. */
export function createBodyLink(composer: Composer, editorRef: EditorRef) {
  const isDirty = observable(false);
  const editListeners = new Set<() => void>();
  let lastEditTime = Number.NEGATIVE_INFINITY;

  function getEditor() {
    const editor = editorRef.current;
    // Right after a switch to or from plain text, the other editor is still mounted.
    const isHtml = composer.value.mailData.body.contentType === 'html';
    return isHtml === Boolean(editor?.getRoot) ? editor : undefined;
  }

  /** False if there is no body to read. */
  function syncEditorContent(options?: { forPlainText: boolean }): boolean {
    const editor = getEditor();
    const content = editor?.getContent(options);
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
    for (const listener of editListeners) listener();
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
    /** Calls the listener with each edit. Returns an unsubscribe function. */
    onEdit(listener: () => void): () => void {
      editListeners.add(listener);
      return () => void editListeners.delete(listener);
    },
    /** What a backup needs to have of the body if the composer lacks it. */
    peekEdited(): string | undefined {
      const editor = isDirty.getValue() ? getEditor() : undefined;
      return editor?.peekContent ? editor.peekContent() : editor?.getContent();
    },
    getLastEditTime: () => lastEditTime,
    syncEditorContent,
    syncIfEdited,

    flush,

    /** Leaves the body and the place of the caret to the window that the composer moves to. */
    async handOver(): Promise<void> {
      await flush();
      leaveCaret(composer, editorRef.current);
    },

    /** Adds HTML above the text, and leaves the caret where it is. False if no editor can do it. */
    prependHtml(html: string): boolean {
      const editor = getEditor();
      const content = editor?.getContent();
      if (!editor?.setContent || content === undefined) return false;
      editor.setContent(html + content);
      markEdited();
      return true;
    },

    /** Inserts at the caret. Does nothing in plain text. With `keepsCaret`, a selected text stays, too. */
    insertHtml(html: string, options?: { keepsCaret?: boolean }): void {
      const editor = editorRef.current;
      if (!editor?.insertHtml) return;
      editor.focus?.();
      const selection = editor.getRoot?.()?.ownerDocument.getSelection();
      if (options?.keepsCaret && selection?.rangeCount) selection.collapseToEnd();
      editor.insertHtml(html, options);
      markEdited();
    },
  };
}
