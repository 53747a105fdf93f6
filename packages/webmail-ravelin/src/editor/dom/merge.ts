import { isElement, moveChild, remove } from '../../dom/domUtils.ts';
import { dtd } from '../core/dtd.ts';
import { isSameElement, isSameStyle } from './compare.ts';
import { isBookmarkNode, isOnlyChild } from './nodeTests.ts';
import { splitStyleText } from './styleText.ts';

// An element with an attribute of its own, such as a variable or a mention, is more than its style:
// spans are merged only if they have none.

/** Takes in the siblings on both sides that are the same element. */
export function mergeSibling(
  element: HTMLElement,
  ignorePrevious?: boolean | 0 | 1,
  ignoreNext?: boolean | 0 | 1,
): void {
  const { previousSibling, nextSibling } = element;
  if (!ignorePrevious && isSameSibling(previousSibling, element)) {
    element.prepend(...previousSibling.childNodes);
    previousSibling.remove();
  }
  if (!ignoreNext && isSameSibling(nextSibling, element)) {
    moveChild(nextSibling, element);
    nextSibling.remove();
  }
}

function isSameSibling(sibling: Node | null, element: HTMLElement): sibling is HTMLElement {
  return (
    !!sibling &&
    isElement(sibling) &&
    !isBookmarkNode(sibling) &&
    isSameElement(sibling, element) &&
    (element.tagName !== 'SPAN' || hasOnlyStyle(element))
  );
}

/**
 * Unwraps the descendants that repeat the element. `attributes.style` is a style that was just set on
 * the element: it also replaces that of the spans inside.
 */
export function mergeChild(element: HTMLElement, attributes?: { style?: string }): void {
  const repeated: Element[] = [];
  for (const inner of element.querySelectorAll<HTMLElement>(element.tagName)) {
    if (isBookmarkNode(inner)) continue;
    const isRepeated =
      inner.tagName === 'SPAN' && inner.isContentEditable
        ? mergeSpan(element, inner, attributes?.style)
        : isSameElement(inner, element);
    if (isRepeated) repeated.push(inner);
  }
  for (const inner of repeated) remove(inner, true);
}

/** Returns whether the inner span has nothing left to add. */
function mergeSpan(outer: HTMLElement, inner: HTMLElement, style?: string): boolean {
  if (inner.parentNode === outer && isOnlyChild(inner) && hasOnlyStyle(inner)) {
    outer.style.cssText = joinStyles(inner, outer);
    return true;
  }
  inner.style.cssText = joinStyles(outer, inner);
  for (const [name, value] of splitStyleText(style)) inner.style.setProperty(name, value);
  return hasOnlyStyle(inner) && isSameStyle(inner, outer);
}

/** Merges the element with inline ancestors of the same tag, and a span also with a link. */
export function mergeToParent(element: HTMLElement): void {
  if (element.tagName === 'SPAN' && !hasOnlyStyle(element)) return;
  let ancestor = element.parentElement;
  for (; ancestor && dtd.$removeEmpty[ancestor.tagName]; ancestor = ancestor.parentElement) {
    const isLink = ancestor.tagName === 'A';
    if (ancestor.tagName !== element.tagName && !isLink) continue;
    const hasOtherStyle = isLink
      ? element.tagName === 'SPAN'
      : ancestor.tagName === 'SPAN' && !isSameStyle(ancestor, element);
    const isParent = element.parentElement === ancestor;
    if (hasOtherStyle) {
      if (!isParent || !isOnlyChild(element)) {
        element.style.cssText = joinStyles(ancestor, element);
        continue;
      }
      ancestor.style.cssText = joinStyles(ancestor, element);
      if (isLink) ancestor.style.textDecoration = 'underline';
    }
    if (isLink) continue;
    if (isParent && (element.tagName === 'SPAN' || addsNothing(element, ancestor))) {
      remove(element, true);
    }
    return;
  }
}

function addsNothing(element: HTMLElement, parent: HTMLElement): boolean {
  return element.attributes.length === 0 || isSameElement(element, parent);
}

/** The declarations of the second element win. */
function joinStyles(first: HTMLElement, second: HTMLElement): string {
  return `${first.style.cssText};${second.style.cssText}`;
}

function hasOnlyStyle(element: Element): boolean {
  return [...element.attributes].every(({ name }) => name === 'style');
}
