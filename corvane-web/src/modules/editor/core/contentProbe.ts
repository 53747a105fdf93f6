import { isBodyPart } from 'editor-content';
import { isElement, isText } from './nodeTypes.ts';

const boxTags = new Set(['image', 'area', 'img', 'svg', 'table', 'td', 'th']);

/** Whether visible content reaches into the `x` by `y` pixels at the element's top-left corner. */
export function checkContentWithinPixels(element: Element, x: number, y: number): boolean {
  const { left, top } = element.getBoundingClientRect();
  const overlaps = (rect: DOMRect) =>
    rect.left < left + x && rect.right > left && rect.top < top + y && rect.bottom > top;
  const range = element.ownerDocument.createRange();

  function hasContent(node: Node): boolean {
    if (isText(node)) {
      range.selectNodeContents(node);
      return overlaps(range.getBoundingClientRect());
    }
    if (!isElement(node)) return false;
    if (boxTags.has(node.localName) && overlaps(node.getBoundingClientRect())) return true;
    return [...node.childNodes].some(hasContent);
  }
  return hasContent(element);
}

/** True for no more than one blank line. Stops at the first content, so it is cheap per keystroke. */
export function isBodyEmpty(root: HTMLElement): boolean {
  const walker = root.ownerDocument.createTreeWalker(root);
  let lineBreaks = 0;
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (isText(node) && /[^\u200b]/.test(node.data)) return false;
    if (isElement(node) && node.matches('img, table, hr, li, input, blockquote')) return false;
    if (node.nodeName === 'BR' && ++lineBreaks > 1) return false;
  }
  return true;
}

/** Whether a hint fits on the first line, as above the signature of a new mail. */
export function isFirstLineBlank(root: HTMLElement): boolean {
  if (isBodyPart(root.firstElementChild)) return isFirstLineBlank(root.firstElementChild);
  const first = root.firstElementChild;
  if (!first || first !== root.firstChild) return false;
  const isPlainLine = first.matches('div, p') && !first.querySelector('li, hr, input');
  return (
    isPlainLine && first.clientHeight > 0 && !checkContentWithinPixels(first, root.clientWidth, 12)
  );
}
