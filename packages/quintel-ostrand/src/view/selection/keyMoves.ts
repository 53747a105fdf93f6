import { type EngineController, hotkeys, type KeyPress } from '../../engine/index.ts';
import {
  type AnyPoint,
  type DistanceUnit,
  isSamePoint,
  pointAtDistance,
  pointAtNodeEdge,
  Selection,
} from '../../model/index.ts';
import { isPointAtEdge } from '../dom/caretGeometry.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';
import { adjustForContinuousSelect, getSelectionAtLine } from './lineEdges.ts';
import { getDownsidePoint, getTrueRectFromPoint, getUpsidePoint } from './verticalMoves.ts';

/** Returns the caret where the selection's focus moves to. */
export type Move = (selection: Selection, controller: EngineController) => Selection | null;

export type Side = 'backward' | 'forward';

/** A caret between two lines is shown at the start of the lower one. */
export const hangAtWrap = (point: AnyPoint): Selection =>
  Selection.at(point).setHanging(isPointAtEdge(point));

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
  (selection, controller) => {
    const { focus, isHanging } = selection;
    const point = getLine(side)(controller, focus, isHanging);
    return point ? hangAtWrap(point) : documentEdge(side)(selection, controller);
  };

/** As many lines as are in sight, but for one that shows where the reading goes on. */
const page =
  (side: Side, getScrollContainer: () => ScrollTarget): Move =>
  (selection, controller) => {
    const { focus, isHanging } = selection;
    const start = getTrueRectFromPoint(controller, focus, isHanging);
    if (!start) return null;
    const container = getScrollContainer();
    const height = container instanceof Element ? container.clientHeight : container.innerHeight;
    let caret = Selection.at(focus).setHanging(isHanging);
    while (true) {
      const next = getLine(side)(controller, caret.focus, caret.isHanging, start.left);
      if (!next) return documentEdge(side)(selection, controller);
      const moved = hangAtWrap(next);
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
}

/** What the keys do that move the caret, but for the plain arrow keys. */
export function createKeyMoves(getScrollContainer: () => ScrollTarget): readonly KeyMove[] {
  const toward = (side: Side): KeyMove[] => {
    const isForward = side === 'forward';
    const name = isForward ? 'Forward' : 'Backward';
    const edge = isForward ? 'End' : 'Start';
    const key = isForward ? 'PageDown' : 'PageUp';
    const toPage = page(side, getScrollContainer);
    const extendByStep: Move = (selection, controller) =>
      adjustForContinuousSelect(selection, side, controller)?.moveToFocus() ??
      step(side, 'offset')(selection, controller);
    const moves: [test: (event: KeyPress) => boolean, move: Move, extending?: boolean][] = [
      [hotkeys[`isExtend${name}`], extendByStep, true],
      [hotkeys[`isExtend${isForward ? 'Downward' : 'Upward'}`], line(side), true],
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
    }));
  };
  return [...toward('backward'), ...toward('forward')];
}
