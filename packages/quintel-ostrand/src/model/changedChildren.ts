import type { Element, Node } from './Element.ts';
import { countCommonItems } from './PersistentList.ts';

/** From here on, reading all children at once is quicker than one by one. */
const MANY = 1000;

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
  const getStretch = (element: Element): readonly Node[] => {
    const end = element.children.length - atEnd;
    if (end - start > MANY) return element.nodes.slice(start, end);
    const nodes: Node[] = [];
    for (let index = start; index < end; index += 1) {
      const node = element.getChild(index);
      if (node) nodes.push(node);
    }
    return nodes;
  };
  return { start, removed: getStretch(before), added: getStretch(after) };
}
