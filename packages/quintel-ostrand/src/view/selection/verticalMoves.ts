import type { EngineController } from '../../engine/index.ts';
import { type AnyPoint, EdgePoint, pointAtNodeEdge, Selection } from '../../model/index.ts';
import {
  findRectFromPoint,
  isCoordAtLeftSide,
  shouldBeHangingByVertically,
} from '../dom/caretGeometry.ts';
import { isRectOnSameLineOfRect } from '../dom/geometry.ts';
import { caretRangeFromTargetAndCoord } from '../dom/hitTest.ts';
import { findDOMNode, findDOMNodeSafely } from '../dom/lookups.ts';
import { Selector } from '../dom/Selector.ts';

type Direction = 'up' | 'down';

/** The box of the caret at a point, or of the picture or mention that holds the point. */
export function getTrueRectFromPoint(
  controller: EngineController,
  point: AnyPoint,
  isHanging: boolean,
): DOMRect | null {
  const { document } = controller.value;
  const node = document.assertNode(point.key);
  const isVoid = !node.isText && Boolean(controller.query('isVoid', node));
  const voidNode = isVoid ? node : document.getClosestVoid(point.key, controller);
  if (voidNode) return findDOMNode(voidNode.key).getBoundingClientRect();
  return findRectFromPoint(point, isHanging, controller);
}

const isBeyond = (line: DOMRect, caret: DOMRect, direction: Direction) =>
  !isRectOnSameLineOfRect(line, caret) &&
  (direction === 'up' ? line.top < caret.top : line.bottom > caret.bottom);

/** The closest line of a block above or below the caret's own. */
function findLine(block: Element, caret: DOMRect, direction: Direction): DOMRect | undefined {
  const leaves = [...block.querySelectorAll(`span[${Selector.leaf}]`)];
  if (direction === 'up') leaves.reverse();
  for (const leaf of leaves) {
    const rects = [...leaf.getClientRects()].filter(({ height }) => height > 0);
    if (direction === 'up') rects.reverse();
    const line = rects.find((rect) => isBeyond(rect, caret, direction));
    if (line) return line;
  }
  return undefined;
}

const getColumn = (caret: DOMRect, point: AnyPoint): number =>
  point.isEdgePoint && point.edge === 'after' ? caret.right : caret.left;

/** Where a move up or down starts from, in pixels of the page's view. */
export function getCaretColumn(
  controller: EngineController,
  selection: Selection = controller.value.selection,
): number | undefined {
  const { document } = controller.value;
  const point = selection.getStart(document);
  const caret = getTrueRectFromPoint(controller, point, selection.isHanging);
  return caret ? getColumn(caret, point) : undefined;
}

function findPointBeyond(
  controller: EngineController,
  point: AnyPoint,
  isHanging: boolean,
  lockedX: number | undefined,
  direction: Direction,
): AnyPoint | null {
  const caret = getTrueRectFromPoint(controller, point, isHanging);
  if (!caret) return null;
  const x = lockedX ?? getColumn(caret, point);
  const { document } = controller.value;
  let block = document.getClosestBlockFromPoint(point.key);
  while (block) {
    const selectable = document.getClosestSelectableBlock(block.key, controller);
    const holdsPoint = selectable?.key === point.key || selectable?.hasNode(point.key);
    if (selectable && !holdsPoint) {
      const edge = isCoordAtLeftSide(x, controller) ? 'before' : 'after';
      return new EdgePoint({ key: selectable.key, edge });
    }
    const element = findDOMNodeSafely(block.key);
    const line = element && findLine(element, caret, direction);
    if (line) {
      const middle = line.top + line.height / 2;
      return caretRangeFromTargetAndCoord(element, x, middle, controller)?.anchor ?? null;
    }
    block =
      direction === 'up' ? document.getPreviousBlock(block.key) : document.getNextBlock(block.key);
  }
  return null;
}

/** The place one visual line above a point. A caller that keeps a column passes it as `lockedX`. */
export const getUpsidePoint = (
  controller: EngineController,
  point: AnyPoint,
  isHanging: boolean,
  lockedX?: number,
): AnyPoint | null => findPointBeyond(controller, point, isHanging, lockedX, 'up');

export const getDownsidePoint = (
  controller: EngineController,
  point: AnyPoint,
  isHanging: boolean,
  lockedX?: number,
): AnyPoint | null => findPointBeyond(controller, point, isHanging, lockedX, 'down');

function getRangeBeyond(
  controller: EngineController,
  direction: Direction,
  lockedX: number | undefined,
): Selection {
  const { document, selection } = controller.value;
  const from = selection.getStart(document);
  const to = findPointBeyond(controller, from, selection.isHanging, lockedX, direction);
  if (!to) {
    const edge = direction === 'up' ? 'start' : 'end';
    return Selection.at(pointAtNodeEdge(controller, document, edge));
  }
  return Selection.at(to).setHanging(shouldBeHangingByVertically(from, to, controller));
}

/** The caret one visual line further up; from the first line, the start of the document. */
export const getUpsideRange = (controller: EngineController, lockedX?: number): Selection =>
  getRangeBeyond(controller, 'up', lockedX);

/** The caret one visual line further down; from the last line, the end of the document. */
export const getDownsideRange = (controller: EngineController, lockedX?: number): Selection =>
  getRangeBeyond(controller, 'down', lockedX);
