import { applySegmentFormat, getFormatState } from 'roosterjs-content-model-api';
import type { ContentModelSegmentFormat } from 'roosterjs-content-model-types';
import { extractSegmentFormat } from '../popovers/formatValues.ts';
import type { EditorContext } from './editorContext.ts';

/** Picks up the format at the caret and applies it to the next selection. */
export function createFormatPainter(context: EditorContext) {
  const { editor } = context;
  let picked: ContentModelSegmentFormat | undefined;

  /** The core fills gaps from the editor's own style, which follows the theme and is not the mail's. */
  function readFormatAtCaret() {
    const format = extractSegmentFormat(getFormatState(editor));
    const inherited = editor.getDOMHelper().getContainerFormat();
    if (format.textColor === inherited.textColor) delete format.textColor;
    if (format.backgroundColor === inherited.backgroundColor) delete format.backgroundColor;
    return format;
  }

  function pick(format: ContentModelSegmentFormat | undefined) {
    picked = format;
    context.updateView({ isPainting: format !== undefined });
  }

  context.onPluginEvent((event) => {
    if (!picked) return;
    if (event.eventType === 'keyDown' && event.rawEvent.key === 'Escape') pick(undefined);
    // Releasing Shift ends a selection made with the keyboard.
    const endsSelection =
      event.eventType === 'mouseUp' ||
      (event.eventType === 'keyUp' && event.rawEvent.key === 'Shift');
    const selection = endsSelection ? editor.getDOMSelection() : null;
    if (picked && selection && (selection.type !== 'range' || !selection.range.collapsed)) {
      // The browser has not announced this selection to the core yet.
      editor.triggerEvent('selectionChanged', { newSelection: selection });
      applySegmentFormat(editor, picked);
      pick(undefined);
    }
  });

  return {
    toggle() {
      editor.focus();
      pick(picked ? undefined : readFormatAtCaret());
    },
  };
}
