import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import { observable } from 'corvane-utils';
import { createRef, useEffect, useMemo } from 'react';
import { flushSync } from 'react-dom';
import { leaveCaret } from '#web/modules/compose/index.ts';
import type { ComposeEditorHandle } from '#web/modules/editor/index.ts';
import { type EventTexts, fromEditorHtml, toEditorHtml } from '../onlineMeeting/invitationBlock.ts';
import { waitForPendingEditorChanges } from './composeViews.ts';
import { registerEventBodyWriter } from './eventBodyWriters.ts';

/** A user who is typing goes on where they were. */
function keepFieldCaret(write: () => void): void {
  const { activeElement: field } = document;
  const input = field instanceof HTMLInputElement ? field : undefined;
  const { selectionStart = null, selectionEnd = null } = input ?? {};
  flushSync(write);
  // A checkbox has none.
  if (selectionStart !== null) input?.setSelectionRange(selectionStart, selectionEnd);
}

export type EventBody = ReturnType<typeof createEventBody>;

function createEventBody(model: ComposeEventReactiveModel) {
  const editorRef = createRef<ComposeEditorHandle>();
  /** Whether the editor holds edits that the model lacks. */
  const isDirty = observable(false);
  const editListeners = new Set<() => void>();

  /** An untouched body is left alone: the editor would write it differently. */
  function sync(editor = editorRef.current): void {
    const html = isDirty.getValue() ? editor?.getContent() : undefined;
    if (html === undefined) return;
    model.setBody(fromEditorHtml(html));
    isDirty.setValue(false);
  }

  return {
    editorRef,
    isDirty,
    sync,

    /** What a backup needs to have of the body if the model lacks it. */
    peekEdited(): string | undefined {
      const editor = isDirty.getValue() ? editorRef.current : undefined;
      const html = editor?.peekContent ? editor.peekContent() : editor?.getContent();
      return html === undefined ? undefined : fromEditorHtml(html);
    },

    markEdited(): void {
      isDirty.setValue(true);
      for (const listener of editListeners) listener();
    },

    /** Calls the listener with each edit. Returns an unsubscribe function. */
    onEdit(listener: () => void): () => void {
      editListeners.add(listener);
      return () => void editListeners.delete(listener);
    },

    /** Waits for pending cuts and image uploads, and then writes the body. */
    async flush({ timeoutMs }: { timeoutMs?: number } = {}): Promise<void> {
      await waitForPendingEditorChanges(editorRef, timeoutMs);
      sync();
    },

    async rewrite(change: (texts: EventTexts) => EventTexts): Promise<void> {
      await editorRef.current?.waitForComposition?.();
      sync();
      const current = model.value.eventData;
      const { body, location } = change(current);
      keepFieldCaret(() => model.setLocation(location));
      if (body === current.body) return;
      model.setBody(body);
      editorRef.current?.setContent?.(toEditorHtml(body));
    },
  };
}

/** Carries the body from the editor, where it lives, into the model. Typing never reads it. */
export function useEventBody(model: ComposeEventReactiveModel): EventBody {
  const body = useMemo(() => createEventBody(model), [model]);
  useEffect(
    () =>
      registerEventBodyWriter(model, async () => {
        await body.flush();
        leaveCaret(model, body.editorRef.current);
      }),
    [model, body],
  );
  return body;
}
