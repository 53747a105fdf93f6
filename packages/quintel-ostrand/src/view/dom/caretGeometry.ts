import type { EngineController } from '../../engine/index.ts';
import { type AnyPoint, nextBreak, previousBreak, Selection } from '../../model/index.ts';
import { getRawController } from '../rawController.ts';
import { isRectOnSameLineOfRect, type PlainRect } from './geometry.ts';
import { findDOMNodeSafely, type Root } from './lookups.ts';
import { createRange, findDOMPoint, findDOMRange } from './points.ts';
import { Selector } from './Selector.ts';

// Where a paragraph wraps, one place in the text has two places for the caret: behind the last letter
// of the upper line and in front of the first one of the lower line. There the caret "hangs".

const hasWidth = ({ width }: DOMRect) => width > 0;

/** The places where a caret can stand in a text node: two where the line wraps. */
export function getCaretRects(node: Node, offset: number): DOMRect[] {
  const rects = [...(createRange(node, offset)?.getClientRects() ?? [])];
  const length = node.nodeValue?.length ?? 0;
  if (rects.length > 0) return rects;
  // An empty line consists of its line feed; the last one, of the element behind the text.
  if (offset < length) {
    const [rect] = createRange(node, offset, node, offset + 1)?.getClientRects() ?? [];
    return rect ? [new DOMRect(rect.left, rect.top, 0, rect.height)] : [];
  }
  const block = node.parentElement?.closest(`[${Selector.leafBlock}]`);
  const end = block?.querySelector(':scope > br:last-child')?.getBoundingClientRect();
  return end ? [end] : [];
}

function getWrap(point: AnyPoint, root?: Root): [upper: DOMRect, lower: DOMRect] | null {
  const position = point.isTextPoint ? findDOMPoint(point, root) : null;
  if (!position) return null;
  const rects = getCaretRects(position.node, position.offset);
  const [upper, lower] = [rects[0], rects.at(-1)];
  return upper && lower && !isRectOnSameLineOfRect(upper, lower) ? [upper, lower] : null;
}

/** The letters before and behind a place inside a text. */
export function getAroundRects(point: AnyPoint, root?: Root): (DOMRect | undefined)[] {
  if (point.isEdgePoint || point.offset === 0) return [];
  const at = findDOMPoint(point, root);
  const previous = findDOMPoint(point.moveBackward(1), root);
  const next = at && findDOMPoint(point.moveForward(1), root);
  if (!at || !previous || !next) return [];
  // An emoji takes several units.
  const text = at.node.nodeValue ?? '';
  if (previous.node === at.node) previous.offset = previousBreak(text, at.offset);
  if (next.node === at.node) next.offset = nextBreak(text, at.offset);
  const before = createRange(previous.node, previous.offset, at.node, at.offset);
  const after = createRange(at.node, at.offset, next.node, next.offset);
  if (!before || !after) return [];
  return [
    [...before.getClientRects()].findLast(hasWidth),
    [...after.getClientRects()].find(hasWidth),
  ];
}

/** Whether the line wraps at the point. */
export function isPointAtEdge(point: AnyPoint, root?: Root): boolean {
  return getWrap(point, root) !== null;
}

/** The two places of a caret where a line wraps: the end of the upper line, the start of the lower. */
export function findRectsInEdgePoint(point: AnyPoint, root?: Root): DOMRect[] {
  return getWrap(point, root) ?? [];
}

export function findRectFromPoint(
  point: AnyPoint,
  isHanging: boolean,
  controller: EngineController,
  root?: Root,
): DOMRect | null {
  if (point.isEdgePoint) return findDOMNodeSafely(point.key, root)?.getBoundingClientRect() ?? null;
  const position = findDOMPoint(point, root);
  const rects = position
    ? getCaretRects(position.node, position.offset)
    : [...(findDOMRange(Selection.at(point), controller, root)?.getClientRects() ?? [])];
  return (isHanging ? rects.at(-1) : rects[0]) ?? null;
}

/** Whether a caret that moved by a line is shown at the start of the lower line. */
export function shouldBeHangingByVertically(
  from: AnyPoint,
  to: AnyPoint,
  controller: EngineController,
): boolean {
  const wrap = getWrap(to);
  if (!wrap) return false;
  if (from.isEdgePoint) return from.edge === 'before';
  const caret = getLocalCaretPos(controller);
  if (!caret) return false;
  const [end, start] = wrap;
  return Math.abs(caret.left - start.left) < Math.abs(caret.left - end.left);
}

export function isCoordAtLeftSide(x: number, controller: EngineController): boolean {
  const rect = findDOMNodeSafely(controller.value.document.key)?.getBoundingClientRect();
  return rect !== undefined && x < rect.left + rect.width / 2;
}

export interface LocalCaret {
  /** In pixels of the page's view. */
  caret: PlainRect;
  wrapper: Element | null;
  /** The focus of the selection that it shows. */
  point: AnyPoint | undefined;
}

const localCarets = new WeakMap<EngineController, LocalCaret>();

/** Remembers where the user's own caret is shown. */
export function cacheLocalCaret(
  controller: EngineController,
  caret: PlainRect,
  wrapper: Element | null,
  point?: AnyPoint,
): void {
  localCarets.set(getRawController(controller), { caret, wrapper, point });
}

export const getLocalCaretPosDetail = (controller: EngineController): LocalCaret | undefined =>
  localCarets.get(getRawController(controller));
export const getLocalCaretPos = (controller: EngineController): PlainRect | undefined =>
  localCarets.get(getRawController(controller))?.caret;
