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
      const sync = (event: Event) => {
        if (event instanceof KeyboardEvent && event.isComposing) return;
        editor.triggerEvent('selectionChanged', { newSelection: editor.getDOMSelection() });
      };
      detach = editor.attachDomEvent({ keydown: { capture: true, beforeDispatch: sync } });
    },
    dispose: () => detach?.(),
  };
}
