import { BaseObject } from 'webmail-ravelin';
import { EDITING_MARK, type Editor, type EditorPluginClass } from 'webmail-ravelin/editor';
import { insertMentionNode, isKeyboardEventForAt, moveCursorTo } from '../mentions/mentionNodes.ts';

/** The key event comes before its character is in the text. */
const detectionDelayMs = 1;

/** Reports each typed "@", in an element of its own. */
export function createMentionPlugin(
  onAtDetected: (marker: HTMLElement) => void,
): EditorPluginClass {
  return class MentionPlugin extends BaseObject {
    static override className = 'MentionPlugin';
    declare private timer: ReturnType<typeof setTimeout> | undefined;

    initPlugin(editor: Editor): void {
      const detect = () => {
        const selection = editor.selection.getNative();
        if (editor.objectDisposed || !selection || editor.getKeyNav().isComposition()) return;
        const marker = insertMentionNode(selection);
        if (!marker) return;
        marker.setAttribute(EDITING_MARK, 'unwrap');
        // A fast typist's next letters are in it already.
        const text = marker.firstChild as Text;
        moveCursorTo(selection, text, text.length);
        onAtDetected(marker);
      };
      editor.on('keydown', (event) => {
        if (event.isComposing || !isKeyboardEventForAt(event)) return;
        clearTimeout(this.timer);
        this.timer = setTimeout(detect, detectionDelayMs);
      });
    }

    override dispose(): void {
      clearTimeout(this.timer);
      super.dispose();
    }
  };
}
