/*
 * Translates places between the page and the document, in both directions. The key of a leaf names
 * its text and the offset at which the leaf starts, so a place in the page becomes a place in the
 * text by adding the two offsets, and the way back walks the leaves and subtracts their lengths.
 * The range functions translate both ends and give null if either has no counterpart.
 */
import type { EngineController } from '../../engine/index.ts';
import {
  type Document,
  Element as ElementNode,
  keyUtils,
  Selection,
  TextPoint,
  Text as TextRecord,
} from '../../model/index.ts';
import {
  findClosestInContent,
  findDOMLeaves,
  findDOMNode,
  findTextNode,
  findTextNodeAtOffset,
  getDocument,
  getTextContentLength,
  type Root,
  toElement,
} from './lookups.ts';
import { OSTRAND_EMPTY, Selector } from './Selector.ts';

export interface DomPosition {
  node: Node;
  offset: number;
}

/** The place in a text that a position in the page shows. */
export function findPoint(
  node: Node | null | undefined,
  offset: number,
  source: Document | EngineController,
): TextPoint | null {
  const element = toElement(node);
  if (!element) return null;
  const document = getDocument(source);
  // A mention or picture has no offsets of its own, so a position on its element becomes the start
  // of the first text inside it. A hit test that finds no text beside such an element ends up
  // here.
  if (element.hasAttribute(Selector.void)) {
    const found = document.getNode(element.getAttribute(Selector.key) ?? '');
    const text = found instanceof ElementNode ? found.getFirstText() : undefined;
    return text ? new TextPoint({ key: text.key, offset: 0 }) : null;
  }
  const leaf = findClosestInContent(element, `[${Selector.leaf}]`);
  if (!leaf) return null;
  const { key, offset: start } = keyUtils.parse(leaf.getAttribute(Selector.key) ?? '');
  if (!(document.getNode(key) instanceof TextRecord)) return null;
  const text = leaf.textContent;
  // The placeholder of an empty leaf counts as no characters. Otherwise, offset 3 in a leaf that
  // starts at 6 gives 9, and an offset beyond the leaf stops at its end.
  const kept = text === OSTRAND_EMPTY ? 0 : Math.min(offset, text.length);
  return new TextPoint({ key, offset: start + kept });
}

export function findRange(
  range: AbstractRange,
  source: Document | EngineController,
): Selection | null {
  const start = findPoint(range.startContainer, range.startOffset, source);
  const end = range.collapsed ? start : findPoint(range.endContainer, range.endOffset, source);
  // The anchor is the start of the range, so the result runs forwards whichever way the user
  // selected.
  return start && end && new Selection({ data: {}, anchor: start, focus: end, marks: null });
}

/** Where the page shows a place in a text; between two leaves, the end of the earlier one. */
export function findDOMPoint(point: TextPoint, root?: Root): DomPosition | null {
  // With leaves of 6 and 5 characters, offset 6 is the end of the first, 7 is offset 1 in the
  // second, and 12 gives null.
  let start = 0;
  for (const leaf of findDOMLeaves(point.key, root)) {
    const length = getTextContentLength(leaf);
    if (point.offset <= start + length) {
      const found = findTextNodeAtOffset(leaf, point.offset - start);
      return found && { node: found[0], offset: found[1] };
    }
    start += length;
  }
  return null;
}

/** The part of the page that shows a selection. Mentions and pictures count as a whole. */
export function findDOMRange(
  selection: Selection,
  controller: EngineController,
  root: Root = document,
): Range | null {
  // Renamed because `document` has to remain the page's own, which creates the range below.
  const { document: content } = controller.value;
  const { start, end } = selection.convertToTextPoints(content);
  const range = document.createRange();
  const findVoid = ({ key }: TextPoint) => {
    const node = content.getClosestVoid(key, controller);
    return node && findDOMNode(node.key, root);
  };
  try {
    // Text comes first; the element around it is used only if no leaf shows the place. A collapsed
    // selection in such an element gives a range around the whole of it.
    const from = findDOMPoint(start, root);
    const startVoid = from ? undefined : findVoid(start);
    if (from) range.setStart(from.node, from.offset);
    else if (startVoid) range.setStartBefore(startVoid);
    else return null;
    const to = selection.isCollapsed ? from : findDOMPoint(end, root);
    const endVoid = to ? undefined : findVoid(end);
    if (to) range.setEnd(to.node, to.offset);
    else if (endVoid) range.setEndAfter(endVoid);
    else return null;
    return range;
  } catch (error) {
    // Reached when `findDOMNode` throws for a void that the page doesn't show, or when the page
    // refuses an offset.
    console.error(error);
    return null;
  }
}

/** The text that plug-ins have marked as the current range. */
export function findCurrentDOMRange(root: Root = document): Range | null {
  const marked = [...root.querySelectorAll(`[${Selector.range}]`)];
  const first = findTextNode(marked[0], 'pre');
  const last = findTextNode(marked.at(-1), 'post');
  return first && last && createRange(first, 0, last, last.length);
}

/** Returns null where the page refuses the offsets. */
export function createRange(
  startNode: Node,
  startOffset: number,
  endNode: Node = startNode,
  endOffset: number = startOffset,
): Range | null {
  const range = document.createRange();
  try {
    range.setStart(startNode, startOffset);
    // An end that lies before the start would move the start along and leave the range empty, so
    // the nodes have to come in page order.
    range.setEnd(endNode, endOffset);
    return range;
  } catch {
    return null;
  }
}
