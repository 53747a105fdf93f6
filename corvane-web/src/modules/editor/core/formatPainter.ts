import { applySegmentFormat, getFormatState } from 'roosterjs-content-model-api';
import type { ContentModelSegmentFormat } from 'roosterjs-content-model-types';
import { extractSegmentFormat } from '../popovers/formatValues.ts';
import type { EditorContext } from './editorContext.ts';

/** Picks up the format at the caret and applies it to the next selection. */
export function createFormatPainter(context: EditorContext) {
  const { editor } = context;
  let picked: ContentModelSegmentFormat | undefined;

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
    if (picked && endsSelection) {
      applySegmentFormat(editor, picked);
      pick(undefined);
    }
  });

  return {
    toggle() {
      editor.focus();
      pick(picked ? undefined : extractSegmentFormat(getFormatState(editor)));
    },
  };
}
