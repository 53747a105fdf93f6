/**
 * Tells whether the line at each end of a range goes on outside it. One walk serves both ends,
 * backwards from the start and forwards from the end, and stops at the first words or at the edge
 * of a block. Objects such as images count as words; whitespace and zero-width spaces don't.
 */
export const objectSelector = 'button, iframe, img, input, object, svg, video';

/** Which words of the lines at both ends of a selection aren't selected. */
export interface WordsBeside {
  before: boolean;
  behind: boolean;
}

const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;

const isBlock = (node: Node) =>
  isElement(node) && !/^(?:inline|none|contents)/.test(getComputedStyle(node).display);

const hasText = (text: string | null) => /[^\s\u200b]/.test(text ?? '');

const hasWords = (node: Node) =>
  hasText(node.textContent) ||
  (isElement(node) && (node.matches(objectSelector) || !!node.querySelector(objectSelector)));

function hasWordsFrom(place: Node, offset: number, isForward: boolean): boolean {
  const getNext = (node: Node) => (isForward ? node.nextSibling : node.previousSibling);
  const text = place.nodeType === Node.TEXT_NODE ? (place.nodeValue ?? '') : '';
  if (hasText(isForward ? text.slice(offset) : text.slice(0, offset))) return true;
  // In an element the offset counts children, so going back from offset 2 begins at child 1. A
  // text node has none, which leaves null and the climb to its siblings.
  let next: Node | null = place.childNodes[isForward ? offset : offset - 1] ?? null;
  for (let parent: Node | null = place; parent; parent = parent.parentNode) {
    for (; next; next = getNext(next)) {
      if (isBlock(next)) return false;
      if (hasWords(next)) return true;
    }
    if (isBlock(parent)) return false;
    next = getNext(parent);
  }
  return false;
}

export const findWordsBeside = (selected: Range): WordsBeside => ({
  before: hasWordsFrom(selected.startContainer, selected.startOffset, false),
  behind: hasWordsFrom(selected.endContainer, selected.endOffset, true),
});
