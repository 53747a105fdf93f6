import { BaseObject } from '../../class/BaseObject.ts';
import { fillEmptyBlock } from '../core/contentHelpers.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';

/**
 * Keeps a line where it is when the selection that an edit replaces begins in a table and ends in that
 * line. The browser would move what is left of it into the cell.
 */
export class TextBehindTable extends BaseObject implements EditorPlugin {
  static override className = 'TextBehindTable';

  initPlugin(editor: Editor): void {
    editor.on('beforeinput', ({ inputType }) => {
      const isEdit = /^(insert|delete)/.test(inputType);
      if (isEdit && !/Composition|Drag|Drop/.test(inputType)) deleteBehindTable(editor, inputType);
    });
  }
}

/**
 * Deletes what is selected behind the table, so that the rest of the selection is in its cells. Without
 * an `inputType`, the caller records the undo level.
 */
export function deleteBehindTable(editor: Editor, inputType?: string): void {
  const selected = editor.selection.getRange().toNative();
  const { startContainer, endContainer } = selected;
  const start = domHelper.isText(startContainer) ? startContainer.parentElement : startContainer;
  let table: HTMLElement | undefined;
  for (let node = start; node && !node.contains(endContainer); node = node.parentNode) {
    if (domHelper.isTagNode(node, 'table')) table = node as HTMLElement;
  }
  if (!table) return;
  const kept = selected.cloneRange();
  kept.setStartBefore(table);
  kept.setEnd(startContainer, selected.startOffset);
  // A table that is selected as a whole goes, but for a letter typed over it.
  if (inputType !== 'insertText' && kept.toString().trim() === '') return;
  if (inputType) editor.execCommand('addundo', {});
  const line = domHelper.findParent(endContainer, domHelper.isBlockElm, true);
  const behind = selected.cloneRange();
  behind.setStartAfter(table.closest(`.${domHelper.EDITOR_WRAP_CLASS}`) ?? table);
  behind.deleteContents();
  if (line?.isConnected) fillEmptyBlock(line, editor);
  const last = [...table.querySelectorAll('td, th')].at(-1) ?? table;
  const end = domHelper.findLastDeepChild(last) ?? last;
  const range = editor.selection.createRange().setEndAtLast(end);
  range.setStart(startContainer, selected.startOffset).select(true);
}
