import type { BeforeCutCopyEvent, DOMSelection } from 'roosterjs-content-model-types';
import { findNeighbours } from '../core/editingKeysPlugin.ts';
import { endsWithBreak, isLineStart } from '../core/lineEnds.ts';
import { findLine, isElement, isText, lineSelector } from '../core/nodeTypes.ts';

/** What browsers put behind copied lines whose last break was selected, too. */
const lineEndClass = 'Apple-interchange-newline';

/**
 * Has the last line break copied that is selected, so that whole lines which are moved don't join the next
 * one. It is left out if only one line is copied, since that often goes into another.
 */
export function keepLineEnd(selection: DOMSelection | null, event: BeforeCutCopyEvent): void {
  if (selection?.type !== 'range' || !endsWithBreak(selection.range)) return;
  const { clonedRoot, isCut } = event;
  const lines = clonedRoot.querySelectorAll(lineSelector);
  if (!isCut && lines.length < 2) return;
  if (lines.length === 0) {
    const onlyLine = clonedRoot.ownerDocument.createElement('div');
    onlyLine.append(...clonedRoot.childNodes);
    clonedRoot.append(onlyLine);
  }
  const lineEnd = clonedRoot.ownerDocument.createElement('br');
  lineEnd.className = lineEndClass;
  clonedRoot.append(lineEnd);
}

/** Removes the line break at the end of what is pasted. Returns whether there was one. */
function removeLineEnd(fragment: DocumentFragment): boolean {
  const { lastChild } = fragment;
  // The core makes this of plain text that ends with a line break. A break alone is meant as one.
  if (isText(lastChild) && !lastChild.data && fragment.textContent) {
    const { previousSibling } = lastChild;
    if (previousSibling?.nodeName === 'BR') previousSibling.remove();
    lastChild.remove();
    return true;
  }
  let last: Node | null = lastChild;
  while (last?.lastChild) last = last.lastChild;
  if (!isElement(last) || !last.classList.contains(lineEndClass)) return false;
  last.remove();
  return true;
}

/**
 * Leaves out the last line break of what is pasted, which would add an empty line or break the one with the
 * caret. Returns whether what follows has to begin a new line: behind lines that are pasted in front of it,
 * or one after the other, but not into table cells.
 */
export function dropLineEnd(selection: DOMSelection | null, fragment: DocumentFragment): boolean {
  if (!removeLineEnd(fragment) || selection?.type !== 'range') return false;
  const { startContainer, startOffset, endContainer, endOffset, collapsed } = selection.range;
  const { after } = findNeighbours({ startContainer: endContainer, startOffset: endOffset });
  const isBeforeText = Boolean(after) && after?.nodeName !== 'BR';
  const isInCell = findLine(endContainer)?.closest('td, th');
  return isLineStart(startContainer, startOffset) && (isBeforeText || (collapsed && !isInCell));
}
