import type { EditorPlugin } from 'roosterjs-content-model-types';

/**
 * The core follows the caret through `selectionchange`, which a busy page delivers after the next
 * key. Without this, End followed quickly by Enter would break the line at the old position.
 */
export function createSelectionSyncPlugin(): EditorPlugin {
  let detach: (() => void) | undefined;
  return {
    getName: () => 'CorvaneSelectionSync',
    initialize(editor) {
      let lastKey: string | undefined;
      const sync = () =>
        editor.triggerEvent('selectionChanged', { newSelection: editor.getDOMSelection() });
      detach = editor.attachDomEvent({
        keydown: {
          capture: true,
          beforeDispatch(event) {
            if (!(event instanceof KeyboardEvent) || event.isComposing) return;
            lastKey = event.key;
            sync();
          },
        },
        beforeinput: {
          capture: true,
          beforeDispatch(event) {
            // Emojis and the like come without a key.
            const isText = event instanceof InputEvent && event.inputType === 'insertText';
            if (isText && event.data !== lastKey) sync();
          },
        },
        compositionstart: { capture: true, beforeDispatch: sync },
      });
    },
    dispose: () => detach?.(),
  };
}
