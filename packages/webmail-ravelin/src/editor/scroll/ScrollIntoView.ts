import { BaseObject } from '../../class/BaseObject.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { revealCaret } from './revealCaret.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** What floats beside the text has to follow it. */
    AfterScrollIntoView: undefined;
  }
}

/** Browsers scroll to the caret after their own pastes only. */
export class ScrollIntoView extends BaseObject implements EditorPlugin {
  static override className = 'ScrollIntoView';

  initPlugin(editor: Editor): void {
    editor.on('AfterPaste', () => {
      revealCaret(editor.selection.getRange());
      editor.fire('AfterScrollIntoView');
    });
  }
}
