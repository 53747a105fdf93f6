import { flagsOf } from './elementFlags.ts';

const isBody = (element: Element) => element.localName === 'body';

/** The outermost element around a node (or itself) in the body, or in the quoted part. */
export function getBreakParent(node: Element): Element | undefined {
  const chain: Element[] = [];
  for (let each: Element | null = node; each && !isBody(each); each = each.parentElement) {
    chain.unshift(each);
  }
  // Without a quote, the index is -1 and the first one follows.
  return chain[chain.findIndex((element) => flagsOf(element).isQuote) + 1];
}

/** Takes the alignment off everything around a node, which would move what has been scaled. */
export function fixParentAlign(node: Element): void {
  for (let parent = node.parentElement; parent && !isBody(parent); parent = parent.parentElement) {
    const align = parent.getAttribute('align');
    if (parent.style.textAlign) {
      flagsOf(parent).lastStyleAlign = parent.style.textAlign;
      parent.style.textAlign = '';
    }
    if (align) {
      flagsOf(parent).lastAttrAlign = align;
      parent.removeAttribute('align');
    }
  }
}

const embeddedContent =
  'img, picture, svg, hr, input, button, select, textarea, video, audio, canvas, object, math';

const hasContent = (node: Node) =>
  Boolean(node.textContent?.trim()) ||
  ('querySelector' in node &&
    ((node as Element).matches(embeddedContent) ||
      (node as Element).querySelector(embeddedContent) !== null));

/** Removes what a split has left before an element, if that is only a chain of empty elements. */
export function removeDegenerateLeftTree(node: Node): void {
  const parent = node.parentElement;
  if (!parent || (node.nodeType === Node.TEXT_NODE && node.textContent?.trim())) return;
  if (isBody(parent) || flagsOf(parent).isQuote) {
    if (!hasContent(node)) parent.removeChild(node);
    return;
  }
  if (parent.childElementCount === 1) removeDegenerateLeftTree(parent);
}

/**
 * Splits the block around an element, so that the element stands in `holder`, a block of its own
 * between the two parts. Returns whether there was anything to split.
 */
export function splitTreeAt(element: Element, holder: HTMLElement): boolean {
  const top = getBreakParent(element);
  if (!top || top === element) {
    element.before(holder);
    holder.append(element);
    return false;
  }
  const range = element.ownerDocument.createRange();
  range.setStartBefore(top);
  range.setEndBefore(element);
  const left = range.extractContents();
  let innermost: Node | null = left.lastChild;
  while (innermost?.lastChild) innermost = innermost.lastChild;
  top.before(left, holder);
  holder.append(element);
  if (innermost) removeDegenerateLeftTree(innermost);
  if (!hasContent(top)) top.remove();
  return true;
}
