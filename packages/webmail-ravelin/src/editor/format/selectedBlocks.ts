import { isElement } from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorRange } from '../types.ts';

/**
 * Runs the change on each innermost block that the selection touches, in order, and keeps the
 * selection. Text that stands beside blocks gets a block of its own first.
 */
export function changeSelectedBlocks(
  editor: Editor,
  change: (blocks: HTMLElement[]) => void,
): void {
  const cells = editor.selection.getSelectedRanges();
  if (cells.length > 0) {
    change(cells.flatMap(listBlocks));
    return;
  }
  const range = editor.selection.getRange().cloneRange();
  const bookmark = range.createBookmark();
  domHelper.wrapChildBlock(editor.getBody(), 'div');
  change(listBlocks(withoutNextLine(range)));
  range.moveToBookmark(bookmark).select(true);
}

/** A selection of whole lines often ends at the start of the next one, which isn't meant. */
export function withoutNextLine(range: EditorRange): EditorRange {
  if (range.collapsed) return range;
  const { endContainer, endOffset } = range.cloneRange().adjustmentBoundary();
  return range.cloneRange().setEnd(endContainer, endOffset);
}

function listBlocks(range: EditorRange): HTMLElement[] {
  const nodes: Node[] = [];
  range.traversal(
    (node) => nodes.push(node),
    (node) => !domHelper.isWhitespace(node) && !node.firstChild,
  );
  // A caret, and an empty line at the start, are no nodes in the range.
  const start = range.startContainer.childNodes[range.startOffset];
  if (nodes.length === 0 || !start) nodes.unshift(start ?? range.startContainer);
  const blocks = new Set<HTMLElement>();
  for (const node of nodes) {
    const block = findOwnBlock(node);
    if (block) blocks.add(block);
  }
  return [...blocks];
}

function findOwnBlock(node: Node): HTMLElement | null {
  const findBlock = () => domHelper.findParent(node, domHelper.isBlockElm, true);
  const block = findBlock();
  const isShared = block && [...block.children].some(domHelper.isBlockElm);
  if (!isShared || (isElement(node) && node === block)) return block;
  domHelper.wrapChildBlock(block, 'div');
  return findBlock();
}
