import { BaseObject } from '../../class/BaseObject.ts';
import type { Editor, EditorPlugin } from '../types.ts';

const isSameRange = (range: Range, other: Range) =>
  range.compareBoundaryPoints(Range.START_TO_START, other) === 0 &&
  range.compareBoundaryPoints(Range.END_TO_END, other) === 0;

/**
 * Three clicks select a line with its break, so that it can be moved or deleted, and two behind its text only
 * the break. What replaces this leaves the break, or the line would join the next one.
 */
export class ClickedLine extends BaseObject implements EditorPlugin {
  static override className = 'ClickedLine';

  initPlugin(editor: Editor): void {
    const doc = editor.getDoc();
    let clicked: Range | undefined;

    function leaveBreak(): void {
      const selection = editor.selection.getNative();
      const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
      const isClicked = range && clicked && isSameRange(range, clicked);
      clicked = undefined;
      if (!isClicked || !selection?.toString().endsWith('\n')) return;
      const { startContainer, startOffset, endContainer, endOffset } = range;
      selection.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
      selection.modify('extend', 'backward', 'character');
    }

    doc.addEventListener('mouseup', ({ detail }) => {
      const selection = detail > 1 ? editor.selection.getNative() : undefined;
      clicked = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;
    });
    const onInput = ({ inputType }: InputEvent) => {
      if (inputType === 'insertText') leaveBreak();
    };
    // Before any other plug-in replaces the selection.
    doc.addEventListener('beforeinput', onInput, { capture: true });
    doc.addEventListener('compositionstart', leaveBreak, { capture: true });
    doc.addEventListener('paste', leaveBreak, { capture: true });
  }
}
