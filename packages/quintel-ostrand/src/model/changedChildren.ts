import type { Element, Node } from './Element.ts';
import { countCommonItems } from './PersistentList.ts';

/** Whether an edit left all children in their places, however much changed inside them. */
export function hasSameChildKeys(before: Element, after: Element): boolean {
  if (before.children.length !== after.children.length) return false;
  const { removed, added } = getChangedChildren(before, after);
  return removed.every(({ key }, index) => key === added[index]?.key);
}

/** The stretch of children in which two versions of an element differ. */
export function getChangedChildren(
  before: Element,
  after: Element,
): { start: number; removed: readonly Node[]; added: readonly Node[] } {
  const { atStart: start, atEnd } = countCommonItems(before.children, after.children);
  const getStretch = (element: Element): Node[] => {
    const nodes: Node[] = [];
    for (let index = start; index < element.children.length - atEnd; index += 1) {
      const node = element.getChild(index);
      if (node) nodes.push(node);
    }
    return nodes;
  };
  return { start, removed: getStretch(before), added: getStretch(after) };
}
