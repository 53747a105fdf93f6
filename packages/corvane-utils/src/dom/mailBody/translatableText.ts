import { isElement, isText } from './nodeTypes.ts';

/** Elements whose content is never translated. */
export const skippedSubtreeTags: ReadonlySet<string> = new Set(
  `audio canvas embed head iframe math noscript object script select style svg template textarea
  title video`.split(/\s+/),
);

/** Whether an element holds text that is worth translating. */
export function hasTranslatableText(element: Element): boolean {
  return hasTranslatableTextInNodes(element.childNodes);
}

/** Whether any of these nodes is or holds text that is worth translating. */
export function hasTranslatableTextInNodes(nodes: Iterable<Node>): boolean {
  for (const node of nodes) {
    if (isText(node) && node.data.trim() !== '') return true;
    if (isElement(node) && !skippedSubtreeTags.has(node.localName) && hasTranslatableText(node)) {
      return true;
    }
  }
  return false;
}
