import { bodySpecialClassNames } from 'corvane-core-sdk';
import { isElement, isText } from './nodeTypes.ts';

/** Elements that the caret can't enter. */
const voidSelector = 'br, img, hr, input';

/** Each of these counts as one step, like a character. */
const stepSelector = `${voidSelector}, div, p, li, td, th, pre, blockquote, h1, h2, h3, h4, h5, h6`;

/** Right inside the first block. */
export const firstLineOffset = 1;

const walk = (root: HTMLElement) =>
  document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);

/**
 * How many steps stand before the caret, or in the whole body. The number holds for the same body in
 * another editor.
 */
export function readCaretOffset(root: HTMLElement, caret?: Range): number {
  const walker = walk(root);
  let steps = 0;
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (caret && caret.comparePoint(node, 0) > 0) break;
    if (node === caret?.startContainer && isText(node)) return steps + caret.startOffset;
    if (isText(node)) steps += node.length;
    else if (isElement(node) && node.matches(stepSelector)) steps += 1;
  }
  return steps;
}

/** Behind the last word above the signature and the quote. */
function findTextEnd(root: HTMLElement): Range | undefined {
  const end = root.querySelector(
    `.${bodySpecialClassNames.signature}, .${bodySpecialClassNames.quote}`,
  );
  const walker = root.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  let last: Text | undefined;
  for (let node = walker.nextNode(); node && isText(node); node = walker.nextNode()) {
    if (end && end.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_FOLLOWING) break;
    if (/[^\s\u200b]/.test(node.data)) last = node;
  }
  if (!last) return undefined;
  const caret = root.ownerDocument.createRange();
  caret.setStart(last, last.length);
  return caret;
}

/** An infinite offset leads to where the user has stopped writing. */
export function findCaret(root: HTMLElement, offset: number): Range | undefined {
  if (offset === Number.POSITIVE_INFINITY) {
    return findTextEnd(root) ?? findCaret(root, firstLineOffset);
  }
  const walker = walk(root);
  const caret = root.ownerDocument.createRange();
  let left = offset;
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (isText(node)) {
      if (left <= node.length) {
        caret.setStart(node, left);
        return caret;
      }
      left -= node.length;
    } else if (isElement(node) && node.matches(stepSelector)) {
      if (left === 0) {
        caret.setStartBefore(node);
        caret.collapse(true);
        return caret;
      }
      left -= 1;
      if (left === 0 && node.matches(voidSelector)) {
        caret.setStartAfter(node);
        caret.collapse(true);
        return caret;
      }
    }
  }
  return undefined;
}

/** Whether something is written in the line of the caret. */
export function isInText({ startContainer }: Range): boolean {
  const element = isElement(startContainer) ? startContainer : startContainer.parentElement;
  const line = element?.closest(
    'div, p, li, td, th, pre, blockquote, h1, h2, h3, h4, h5, h6, body',
  );
  return /[^\s\u200b]/.test(line?.textContent ?? '');
}

/**
 * Call it before a body is written anew around the caret. The returned function finds the caret again,
 * unless the text on both sides of it has changed. With `isInFront`, that is the start of a selection.
 */
export function noteCaret(
  root: HTMLElement,
  caret: Range,
  { isInFront = false } = {},
): () => Range | undefined {
  /** Another editor or conversion may write white space differently. */
  function readAround(place: Range) {
    const [before, behind] = [place.cloneRange(), place.cloneRange()];
    before.setStart(root, 0);
    behind.setEnd(root, root.childNodes.length);
    return [before, behind].map((part) => part.toString().replace(/[\s\u200b]+/g, ''));
  }
  const collapsed = caret.cloneRange();
  collapsed.collapse(isInFront);
  const [before, behind] = readAround(collapsed);
  const offset = readCaretOffset(root, collapsed);
  const offsetFromEnd = readCaretOffset(root) - offset;

  return () => {
    const fromStart = findCaret(root, offset);
    if (fromStart && readAround(fromStart)[0] === before) return fromStart;
    const fromEnd = findCaret(root, readCaretOffset(root) - offsetFromEnd);
    return fromEnd && readAround(fromEnd)[1] === behind ? fromEnd : undefined;
  };
}
