import { type EngineController, hotkeys, type KeyPress } from '../../engine/index.ts';
import {
  type AnyPoint,
  type DistanceUnit,
  isSamePoint,
  pointAtDistance,
  pointAtNodeEdge,
  Selection,
} from '../../model/index.ts';
import { findRectsInEdgePoint, isPointAtEdge } from '../dom/caretGeometry.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';
import { adjustForContinuousSelect, getSelectionAtLine } from './lineEdges.ts';
import { getDownsidePoint, getTrueRectFromPoint, getUpsidePoint } from './verticalMoves.ts';

/** Returns where the caret moves to. Over several lines, `x` is the column that it keeps. */
export type Move = (caret: Selection, controller: EngineController, x: number) => Selection | null;

export type Side = 'backward' | 'forward';

/** A caret between two lines is shown at the start of the lower one. */
export const hangAtWrap = (point: AnyPoint): Selection =>
  Selection.at(point).setHanging(isPointAtEdge(point));

/** The same for a move by lines: of the two places, the one closer to the column. */
function hangNear(point: AnyPoint, x: number): Selection {
  const [upper, lower] = findRectsInEdgePoint(point);
  const isHanging = upper && lower && Math.abs(x - lower.left) < Math.abs(x - upper.left);
  return Selection.at(point).setHanging(isHanging ?? false);
}

const step =
  (side: Side, unit: DistanceUnit): Move =>
  ({ focus }, controller) =>
    hangAtWrap(controller.query(pointAtDistance, focus, side === 'forward' ? 1 : -1, unit));

const lineEdge =
  (side: Side): Move =>
  (selection, controller) => {
    const edge = getSelectionAtLine(side === 'forward' ? 'end' : 'start', controller, selection);
    return edge && side === 'backward' ? hangAtWrap(edge.focus) : edge;
  };

/** The edge of the paragraph; from there, that of the next one. */
const blockEdge =
  (side: Side): Move =>
  ({ focus }, controller) => {
    const { document } = controller.value;
    const block = document.getClosestBlockFromPoint(focus.key);
    if (!block) return null;
    const edge = side === 'forward' ? 'end' : 'start';
    const point = pointAtNodeEdge(controller, block, edge);
    if (!isSamePoint(point, focus)) return Selection.at(point);
    const next =
      side === 'forward' ? document.getNextBlock(block.key) : document.getPreviousBlock(block.key);
    return next ? Selection.at(pointAtNodeEdge(controller, next, edge)) : null;
  };

const documentEdge =
  (side: Side): Move =>
  (_, controller) => {
    const edge = side === 'forward' ? 'end' : 'start';
    return Selection.at(pointAtNodeEdge(controller, controller.value.document, edge));
  };

const getLine = (side: Side) => (side === 'forward' ? getDownsidePoint : getUpsidePoint);

const line =
  (side: Side): Move =>
  (caret, controller, x) => {
    const point = getLine(side)(controller, caret.focus, caret.isHanging, x);
    return point ? hangNear(point, x) : documentEdge(side)(caret, controller, x);
  };

/** As many lines as are in sight, but for one that shows where the reading goes on. */
const page =
  (side: Side, getScrollContainer: () => ScrollTarget): Move =>
  (from, controller, x) => {
    const { focus, isHanging } = from;
    const start = getTrueRectFromPoint(controller, focus, isHanging);
    if (!start) return null;
    const container = getScrollContainer();
    const height = container instanceof Element ? container.clientHeight : container.innerHeight;
    let caret = from;
    while (true) {
      const next = getLine(side)(controller, caret.focus, caret.isHanging, x);
      if (!next) return documentEdge(side)(from, controller, x);
      const moved = hangNear(next, x);
      const rect = getTrueRectFromPoint(controller, next, moved.isHanging);
      const isFar = !rect || Math.abs(rect.top - start.top) > height - 2 * start.height;
      if (isFar && caret.focus !== focus) return caret;
      caret = moved;
      if (isFar) return caret;
    }
  };

const isPage =
  (key: string, isShift: boolean) =>
  (event: KeyPress): boolean =>
    event.key === key &&
    event.shiftKey === isShift &&
    !event.ctrlKey &&
    !event.altKey &&
    !event.metaKey;

interface KeyMove {
  test: (event: KeyPress) => boolean;
  move: Move;
  side: Side;
  /** The other end of the selection stays. */
  extends: boolean;
  keepsColumn: boolean;
}

/** What the keys do that move the caret, but for the plain arrow keys. */
export function createKeyMoves(getScrollContainer: () => ScrollTarget): readonly KeyMove[] {
  const toward = (side: Side): KeyMove[] => {
    const isForward = side === 'forward';
    const name = isForward ? 'Forward' : 'Backward';
    const edge = isForward ? 'End' : 'Start';
    const key = isForward ? 'PageDown' : 'PageUp';
    const toLine = line(side);
    const toPage = page(side, getScrollContainer);
    const extendByStep: Move = (caret, controller, x) =>
      adjustForContinuousSelect(caret, side, controller)?.moveToFocus() ??
      step(side, 'offset')(caret, controller, x);
    const moves: [test: (event: KeyPress) => boolean, move: Move, extending?: boolean][] = [
      [hotkeys[`isExtend${name}`], extendByStep, true],
      [hotkeys[`isExtend${isForward ? 'Downward' : 'Upward'}`], toLine, true],
      [hotkeys[`isMoveWord${name}`], step(side, 'word')],
      [hotkeys[`isExtendWord${name}`], step(side, 'word'), true],
      [hotkeys[`isMoveLine${name}`], lineEdge(side)],
      [hotkeys[`isExtendLine${name}`], lineEdge(side), true],
      [hotkeys[`isMoveBlock${name}`], blockEdge(side)],
      [hotkeys[`isExtendBlock${name}`], blockEdge(side), true],
      [hotkeys[`isMoveToDocument${edge}`], documentEdge(side)],
      [hotkeys[`isExtendToDocument${edge}`], documentEdge(side), true],
      [isPage(key, false), toPage],
      [isPage(key, true), toPage, true],
    ];
    return moves.map(([test, move, extending = false]) => ({
      test,
      move,
      side,
      extends: extending,
      keepsColumn: move === toLine || move === toPage,
    }));
  };
  return [...toward('backward'), ...toward('forward')];
}
