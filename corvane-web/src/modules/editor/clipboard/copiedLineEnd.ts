import type { BeforeCutCopyEvent, DOMSelection } from 'roosterjs-content-model-types';
import { findLine, lineSelector } from '../core/nodeTypes.ts';

/** What browsers put behind copied lines whose last break was selected, too. */
const lineEndClass = 'Apple-interchange-newline';

/** Whether nothing is before a place in its line. */
function isLineStart(line: Node, node: Node, offset: number): boolean {
  const before = document.createRange();
  before.setStart(line, 0);
  before.setEnd(node, offset);
  return !before.toString() && !before.cloneContents().querySelector('br, img, input');
}

/**
 * Has the last line break copied that is selected, so that whole lines which are moved don't join the next
 * one. It is left out if only one line is copied, as by a triple click, since that often goes into another.
 */
export function keepLineEnd(selection: DOMSelection | null, event: BeforeCutCopyEvent): void {
  if (selection?.type !== 'range' || selection.range.collapsed) return;
  const { startContainer, endContainer, endOffset } = selection.range;
  const line = findLine(endContainer);
  if (!line || line.contains(startContainer) || !isLineStart(line, endContainer, endOffset)) return;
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

/**
 * Leaves it out of what is pasted unless text follows in a new line. It would add an empty one. Returns whether
 * there is one left.
 */
export function dropLineEnd(selection: DOMSelection | null, fragment: DocumentFragment): boolean {
  const lineEnds = fragment.querySelectorAll(`.${lineEndClass}`);
  if (selection?.type === 'range') {
    const { startContainer, startOffset, endContainer, endOffset } = selection.range;
    const first = findLine(startContainer);
    const last = findLine(endContainer);
    const rest = document.createRange();
    rest.setStart(endContainer, endOffset);
    if (last) rest.setEndAfter(last);
    if (first && rest.toString().trim() && isLineStart(first, startContainer, startOffset)) {
      return lineEnds.length > 0;
    }
  }
  for (const lineEnd of lineEnds) lineEnd.remove();
  return false;
}
