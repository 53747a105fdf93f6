import type { EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { findNeighbours } from './editingKeysPlugin.ts';
import { isElement, lineSelector } from './nodeTypes.ts';

/** Whether a place is at the start of a line, which can also begin behind a line break. */
export function isLineStart(node: Node, offset: number): boolean {
  const { before, after } = findNeighbours({ startContainer: node, startOffset: offset });
  if (!after) return false;
  return !before || (isElement(before) && before.matches(`br, ${lineSelector}`));
}

/** Whether a range ends with the break of a line, at the start of the next one. */
export const endsWithBreak = ({ collapsed, endContainer, endOffset }: Range) =>
  !collapsed && isLineStart(endContainer, endOffset);

const isSameRange = (range: Range, other: Range) =>
  range.compareBoundaryPoints(Range.START_TO_START, other) === 0 &&
  range.compareBoundaryPoints(Range.END_TO_END, other) === 0;

/**
 * Three clicks select a line with its break, so that it can be moved or deleted, and two behind its text only
 * the break. Text that replaces this would join the next line, which may be the signature. So it leaves the
 * break.
 */
export function createClickedLinePlugin(): EditorPlugin {
  let editor: IEditor | undefined;
  let detach: (() => void) | undefined;
  let clicked: Range | undefined;

  function leaveBreak(): void {
    const selected = editor?.getDOMSelection();
    if (!editor || !clicked || selected?.type !== 'range') return;
    if (!isSameRange(selected.range, clicked)) return;
    const { startContainer, startOffset, endContainer, endOffset } = clicked;
    const selection = editor.getDocument().getSelection();
    selection?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    selection?.modify('extend', 'backward', 'character');
    clicked = undefined;
    editor.triggerEvent('selectionChanged', { newSelection: editor.getDOMSelection() });
  }

  return {
    getName: () => 'CorvaneClickedLine',
    initialize(instance) {
      editor = instance;
      detach = instance.attachDomEvent({
        beforeinput: {
          beforeDispatch(event) {
            if (event instanceof InputEvent && event.inputType === 'insertText') leaveBreak();
          },
        },
        compositionstart: { beforeDispatch: leaveBreak },
        paste: { beforeDispatch: leaveBreak },
      });
    },
    dispose() {
      detach?.();
      editor = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType === 'mouseUp' && event.rawEvent.button === 0) {
        const selection = event.rawEvent.detail > 1 ? editor?.getDOMSelection() : undefined;
        const isLine = selection?.type === 'range' && endsWithBreak(selection.range);
        clicked = isLine ? selection.range.cloneRange() : undefined;
      }
      if (event.eventType !== 'keyDown') return;
      const { key, ctrlKey, metaKey, altKey } = event.rawEvent;
      // AltGr, which types characters, counts as both on Windows.
      if (key.length === 1 && (altKey || !(ctrlKey || metaKey))) leaveBreak();
    },
  };
}
