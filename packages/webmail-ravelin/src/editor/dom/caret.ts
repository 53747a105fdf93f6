import { isElement } from '../../dom/domUtils.ts';
import type { EditorRange } from '../types.ts';
import { findFirstDeepChild, findLastDeepChild } from './find.ts';
import { isBr, isText } from './nodeTests.ts';

/**
 * Puts the start of the range at the first position inside the node and, unless `skipSelect` is set,
 * the caret there.
 */
export function setStartCursorNode(
  node: Node,
  range: EditorRange,
  skipSelect?: boolean | 0 | 1,
): void {
  const first = findFirstDeepChild(node) ?? node;
  if (isText(first)) range.setStart(first, 0);
  else if (canHoldCaret(first)) range.setStart(first, 0);
  else range.setStartBefore(first);
  if (!skipSelect) range.setCursor(false, true);
}

/** Like `setStartCursorNode`, for the last position. It is before a line break at the end. */
export function setEndCursorNode(
  node: Node,
  range: EditorRange,
  skipSelect?: boolean | 0 | 1,
): void {
  const last = findLastDeepChild(node) ?? node;
  if (isText(last)) range.setStart(last, last.length);
  else if (canHoldCaret(last)) range.setStart(last, last.childNodes.length);
  else if (isBr(last)) range.setStartBefore(last);
  else range.setStartAfter(last);
  if (!skipSelect) range.setCursor(false, true);
}

function canHoldCaret(node: Node): boolean {
  return isElement(node) && !node.matches('br, hr, img, input, wbr, video, audio, canvas');
}
