import type { EngineController } from '../../engine/index.ts';
import { type Document, EdgePoint, getCharRange, nextBreak, Selection } from '../../model/index.ts';
import { getCaretRects } from './caretGeometry.ts';
import {
  APPROXIMATE_THEREHOLD,
  approximateEqual,
  getDistance,
  isRectOnSameLineOfRect,
} from './geometry.ts';
import {
  findClosestInContent,
  findTextNode,
  getTextContentLength,
  type Root,
  toElement,
} from './lookups.ts';
import { createRange, findRange } from './points.ts';
import { Selector } from './Selector.ts';

export interface HitTestInput {
  eventTarget: Element;
  /** Moved into the text, where the pointer is beside it. */
  adjustedX: number;
  adjustedY: number;
  mouseX: number;
  mouseY: number;
}

/** A place in a text node, or an edge of a block that is selected as a whole. */
export interface HitResult {
  node: Node;
  offset: number;
  edge?: 'before' | 'after';
}

export interface ContentRects {
  contentNode: Element;
  contentRects: readonly DOMRect[];
}

export interface ClosestContentRect {
  contentNode: Element;
  contentRect: DOMRect;
}

const has = (name: string) => `[${name}]`;

/** Whether an element lies further right than the closest one so far. */
export function isRectOnRightOfRect(
  rect: DOMRect,
  element: Element,
  closest: ClosestContentRect,
): boolean {
  const { contentNode, contentRect } = closest;
  if (rect.right - contentRect.right > APPROXIMATE_THEREHOLD) return true;
  return (
    approximateEqual(rect.right, contentRect.right) &&
    element.compareDocumentPosition(contentNode) === Node.DOCUMENT_POSITION_PRECEDING
  );
}

/** The first ancestor that reaches beyond the element on both sides. */
export function getClosestAncestorWithBiggerHorizontalRect(element: Element): Element | null {
  const { left, right } = element.getBoundingClientRect();
  let ancestor = element.parentElement;
  while (ancestor) {
    const rect = ancestor.getBoundingClientRect();
    if (rect.left < left && rect.right > right) return ancestor;
    if (ancestor.hasAttribute(Selector.content)) return null;
    ancestor = ancestor.parentElement;
  }
  return null;
}

/** The blocks that can be selected at their edges: the one around the element, and those within. */
export function* getSeletableBlocksFromElement(element: Element): Generator<Element> {
  const around = element.closest(has(Selector.edgeSelectable));
  if (around) yield around;
  yield* element.querySelectorAll(has(Selector.edgeSelectable));
}

/** The lines of every leaf and the boxes of every mention or picture below an element. */
export function* getRectsFromElement(element: Element): Generator<ContentRects> {
  const isInert = Boolean(element.getAttribute(Selector.nonSelect));
  const root = isInert
    ? (findClosestInContent(element, has(Selector.leafBlock)) ?? element.parentElement ?? element)
    : element;
  for (const contentNode of root.querySelectorAll(`span${has(Selector.leaf)}`)) {
    yield { contentNode, contentRects: [...contentNode.getClientRects()] };
  }
  for (const contentNode of root.querySelectorAll(has(Selector.void))) {
    yield { contentNode, contentRects: [contentNode.getBoundingClientRect()] };
  }
}

/** The offset in a text node that is closest to a place, in a text that runs from left to right. */
export function binarySearchOffset(
  node: Text,
  x: number,
  y: number,
  start: number,
  end: number,
  length: number,
): number {
  let [low, high] = [start, end];
  while (high - low > 1) {
    const middle = Math.floor((low + high) / 2);
    const [rect] = getCaretRects(node, Math.min(middle, length));
    if (!rect) return low;
    const isBefore = y < rect.top || (y <= rect.bottom && x <= rect.right);
    if (isBefore) high = middle;
    else low = middle;
  }
  const [from, to] = getCharRange(node.data, low);
  const rects = [...(createRange(node, from, node, Math.min(to, length))?.getClientRects() ?? [])];
  const rect = rects.find(({ width }) => width > 0) ?? rects[0];
  if (!rect || y < rect.top) return from;
  if (y > rect.bottom) return to;
  // Behind a line break, the next line begins.
  if (node.data[from] === '\n') return from;
  return x <= rect.left + rect.width / 2 ? from : to;
}

const mixedDirections = /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}]/u;

/** Letters that run to the left are not in the order of their places: each one has to be measured. */
function searchEveryOffset(node: Text, x: number, line: DOMRect): number {
  const { data } = node;
  let best = { offset: 0, distance: Number.POSITIVE_INFINITY };
  for (let from = 0; from < data.length; ) {
    const to = nextBreak(data, from);
    const rect = createRange(node, from, node, to)?.getClientRects()[0];
    if (rect && isRectOnSameLineOfRect(rect, line)) {
      const isRightToLeft = mixedDirections.test(data.slice(from, to));
      const places = [
        { offset: from, at: isRightToLeft ? rect.right : rect.left },
        { offset: to, at: isRightToLeft ? rect.left : rect.right },
      ];
      for (const { offset, at } of places) {
        const distance = Math.abs(at - x);
        if (distance < best.distance) best = { offset, distance };
      }
    }
    from = to;
  }
  return best.offset;
}

/** Goes down to the block with text, or the picture, that is closest to a place. */
function findClosestBlock(element: Element, x: number, y: number): Element {
  const isBlock = `${has(Selector.leafBlock)}, ${has(Selector.void)}`;
  let current = element;
  while (!current.matches(isBlock)) {
    let best: { child: Element; distance: number } | undefined;
    for (const child of current.children) {
      if (!child.matches(isBlock) && !child.querySelector(isBlock)) continue;
      const { left, right, top, bottom } = child.getBoundingClientRect();
      // Being on the same line counts before being close beside it.
      const distance = getDistance(y, top, bottom) * 1e4 + getDistance(x, left, right);
      if (!best || distance < best.distance) best = { child, distance };
    }
    if (!best) return current;
    current = best.child;
  }
  return current;
}

/** The closest line is the one at the pointer's height; on it, the closest piece of content. */
function findClosestContent(block: Element, x: number, y: number): ClosestContentRect | null {
  let closest: ClosestContentRect | null = null;
  let best = { down: Number.POSITIVE_INFINITY, across: Number.POSITIVE_INFINITY };
  for (const { contentNode, contentRects } of getRectsFromElement(block)) {
    // What is inside a mention belongs to it.
    const outer = contentNode.parentElement?.closest(has(Selector.void));
    if (outer && block.contains(outer)) continue;
    for (const contentRect of contentRects) {
      const down = getDistance(y, contentRect.top, contentRect.bottom);
      const across = getDistance(x, contentRect.left, contentRect.right);
      const isSameLine =
        closest !== null && isRectOnSameLineOfRect(contentRect, closest.contentRect);
      const isCloser = isSameLine
        ? across < best.across ||
          (across === best.across &&
            closest !== null &&
            x > closest.contentRect.right &&
            isRectOnRightOfRect(contentRect, contentNode, closest))
        : down < best.down;
      if (!isCloser) continue;
      closest = { contentNode, contentRect };
      best = { down: isSameLine ? Math.min(best.down, down) : down, across };
    }
  }
  return closest;
}

/** The place of the document that is closest to a place of the page. */
export function caretPointFromTargetAndCoord({
  eventTarget,
  adjustedX: x,
  adjustedY: y,
  mouseX,
}: HitTestInput): HitResult | null {
  const around = findClosestInContent(
    eventTarget,
    `${has(Selector.leafBlock)}, ${has(Selector.edgeSelectable)}`,
  );
  const block = findClosestBlock(around ?? eventTarget, x, y);
  const selectable = findClosestInContent(block, has(Selector.edgeSelectable));
  if (selectable) {
    const { left, right } = selectable.getBoundingClientRect();
    const isVoid = selectable.hasAttribute(Selector.void);
    const keyed = findClosestInContent(selectable, has(Selector.key));
    if (keyed && (isVoid || mouseX < left || mouseX > right)) {
      return { node: keyed, offset: 0, edge: x < (left + right) / 2 ? 'before' : 'after' };
    }
  }
  const closest = findClosestContent(block, x, y);
  if (!closest) return null;
  const { contentNode, contentRect } = closest;
  if (contentNode.hasAttribute(Selector.void)) {
    return findPlaceBesideVoid(contentNode, x < contentRect.left + contentRect.width / 2);
  }
  const node = findTextNode(contentNode);
  if (!node) return null;
  const length = getTextContentLength(node);
  // The empty line behind a last line feed has no box of its own.
  if (y > contentRect.bottom && node.data.endsWith('\n')) return { node, offset: length };
  // The pointer may be beside the line, where the next line would count as closer.
  const lineY = contentRect.top + contentRect.height / 2;
  const offset = mixedDirections.test(node.data)
    ? searchEveryOffset(node, x, contentRect)
    : binarySearchOffset(node, x, lineY, 0, length, length);
  return { node, offset: Math.min(offset, length) };
}

function findPlaceBesideVoid(element: Element, isBefore: boolean): HitResult {
  const block = element.closest(has(Selector.leafBlock));
  const leaves = [...(block?.querySelectorAll(has(Selector.leaf)) ?? [])].filter(
    (leaf) => !element.contains(leaf),
  );
  const position = isBefore ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const beside = leaves.filter((leaf) => element.compareDocumentPosition(leaf) & position);
  const text = isBefore ? findTextNode(beside.at(-1), 'post') : findTextNode(beside[0]);
  if (!text) return { node: element, offset: 0 };
  return { node: text, offset: isBefore ? getTextContentLength(text) : 0 };
}

/** The caret place that a click at the coordinates means. */
export function caretRangeFromTargetAndCoord(
  eventTarget: EventTarget | null,
  x: number,
  y: number,
  source: Document | EngineController,
): Selection | null {
  const shadow = eventTarget instanceof Element ? eventTarget.shadowRoot : null;
  let target = shadow?.querySelector(has(Selector.content)) ?? toElement(eventTarget);
  if (!target) return null;
  let [adjustedX, adjustedY] = [x, y];
  const editable = target.hasAttribute(Selector.content)
    ? target.querySelector(has(Selector.editable))
    : null;
  if (editable) {
    // The padding around the text belongs to the closest line.
    const { left, right, top, bottom } = editable.getBoundingClientRect();
    if (x < left) adjustedX = left;
    if (x > right) adjustedX = right - 1;
    if (y < top) adjustedY = top;
    if (y > bottom) adjustedY = bottom - 1;
    const root = target.getRootNode() as Root;
    if ('elementFromPoint' in root) {
      const hit = root.elementFromPoint(adjustedX, adjustedY);
      // Something else may cover the text there.
      target = hit && target.contains(hit) ? hit : editable;
    }
  }
  const result = caretPointFromTargetAndCoord({
    eventTarget: target,
    adjustedX,
    adjustedY,
    mouseX: x,
    mouseY: y,
  });
  if (!result) return null;
  const { node, offset, edge } = result;
  const key = node instanceof Element ? node.getAttribute(Selector.key) : null;
  if (edge && key) return Selection.at(new EdgePoint({ key, edge }));
  const range = createRange(node, offset);
  return range && findRange(range, source);
}
