import type { BeforeCutCopyEvent, DOMSelection } from 'roosterjs-content-model-types';
import { endsWithBreak, isLineStart } from '../core/lineEnds.ts';
import { findLine, lineSelector } from '../core/nodeTypes.ts';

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
