import { Selector } from '../dom/Selector.ts';

/** Whether an event comes from a region with the attribute. What can't be read counts as inside. */
export function isInSelector(target: EventTarget | null, attribute: string): boolean {
  if (target instanceof Comment) return true;
  const element = target instanceof Text ? target.parentElement : target;
  if (!(element instanceof Element)) return true;
  let current: Element | null = element;
  while (current && !current.hasAttribute(Selector.content)) {
    if (current.hasAttribute(attribute)) return true;
    current = current.parentElement;
  }
  return false;
}

export const isNotEditable = (target: EventTarget | null): boolean =>
  isInSelector(target, Selector.notEditable);

export const isAvoidClickFocus = (target: EventTarget | null): boolean =>
  isInSelector(target, Selector.avoidClickFocus);

export const isInputTarget = (target: EventTarget | null): boolean =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/** Counts the leaves, mentions and pictures of an element, up to two. */
export function getLeafNodeCount(element: Element): number {
  const isTrue = (name: string) => element.getAttribute(name) === 'true';
  if (isTrue(Selector.leaf) || isTrue(Selector.void)) return 1;
  let count = 0;
  for (const child of element.children) {
    count += getLeafNodeCount(child);
    if (count > 1) break;
  }
  return count;
}

export const hasMultipleLeafKeyNode = (element: Element): boolean => getLeafNodeCount(element) > 1;
