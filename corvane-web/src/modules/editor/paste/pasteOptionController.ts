import { paste, undo } from 'roosterjs-content-model-core';
import { ChangeSource } from 'roosterjs-content-model-dom';
import type { PasteType } from 'roosterjs-content-model-types';
import type { EditorContext } from '../core/editorContext.ts';
import {
  getPasteOptionPosition,
  prepareClipboardDataForPasteOption,
} from './pasteOptionPlacement.ts';

const showDelayMs = 100;

/** Offers to redo a rich paste in another way, until anything else changes the body. */
export function createPasteOptionController(context: EditorContext) {
  const { editor, root, area, signal } = context;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let suppressNext = false;

  function hide() {
    clearTimeout(timer);
    context.updateView({ pasteOption: undefined });
  }

  context.onPluginEvent((event) => {
    if (event.eventType === 'mouseDown' || event.eventType === 'keyDown') hide();
    if (event.eventType !== 'contentChanged') return;
    // Pasting again restores the body from before the paste, which would undo any later change.
    hide();
    if (event.source !== ChangeSource.Paste) return;
    if (suppressNext) {
      suppressNext = false;
      return;
    }
    const data = prepareClipboardDataForPasteOption(event.data, root.ownerDocument);
    if (!data) return;
    timer = setTimeout(() => {
      // Whoever has left the text may be about to click where the menu would open.
      if (!editor.hasFocus()) return;
      context.updateView({ pasteOption: { data, ...getPasteOptionPosition(area, root) } });
    }, showDelayMs);
  });
  root.addEventListener('input', hide, { signal });
  // It would cover what the user turns to, such as the assistant's prompt.
  root.addEventListener(
    'focusout',
    ({ relatedTarget }) => {
      const isInBar = relatedTarget instanceof Element && relatedTarget.closest('[role="toolbar"]');
      if (context.getView().pasteOption && !isInBar && document.hasFocus()) hide();
    },
    { signal },
  );
  signal.addEventListener('abort', () => clearTimeout(timer));

  return {
    hide,
    pasteAgain(type: PasteType) {
      const data = context.getView().pasteOption?.data;
      if (!data) return;
      suppressNext = true;
      // The core would take back the last paste only after looking for the place of this one.
      undo(editor);
      delete data.modelBeforePaste;
      paste(editor, data, type);
    },
  };
}
