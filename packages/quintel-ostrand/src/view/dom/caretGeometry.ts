import type { EngineController } from '../../engine/index.ts';
import {
  type AnyPoint,
  nextBreak,
  previousBreak,
  Selection,
  Text as TextRecord,
} from '../../model/index.ts';
import { getRawController } from '../rawController.ts';
import { isRectOnSameLineOfRect, type PlainRect } from './geometry.ts';
import { findDOMNodeSafely, type Root } from './lookups.ts';
import { createRange, type DomPosition, findDOMPoint, findDOMRange } from './points.ts';

// Where a paragraph wraps, one place in the text has two places for the caret: behind the last letter
// of the upper line and in front of the first one of the lower line. There the caret "hangs".

interface Letter {
  rect: DOMRect;
  isRightToLeft: boolean;
}

const hasWidth = ({ width }: DOMRect) => width > 0;

const rightToLeft = /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}]/u;
const leftToRight = /\p{L}/u;

/** Spaces and signs follow the letters around them. */
function isRightToLeft(text: string, offset: number): boolean {
  const around = [...text.slice(0, offset + 1)].reverse().concat(...text.slice(offset + 1));
  const letter = around.find((each) => leftToRight.test(each));
  return letter !== undefined && rightToLeft.test(letter);
}

function measureLetter(from: DomPosition, to: DomPosition, side: 'last' | 'first'): Letter | null {
  const rects = createRange(from.node, from.offset, to.node, to.offset)?.getClientRects();
  const visible = [...(rects ?? [])].filter(hasWidth);
  const rect = side === 'last' ? visible.at(-1) : visible[0];
  if (!rect) return null;
  const [node, offset] = side === 'last' ? [to.node, to.offset - 1] : [from.node, from.offset];
  const text = node.nodeValue ?? '';
  const mayBe = rightToLeft.test(text);
  return { rect, isRightToLeft: mayBe && isRightToLeft(text, Math.max(offset, 0)) };
}

/** The letters beside a place inside a text. */
function getAroundLetters(point: AnyPoint, root?: Root): (Letter | null)[] {
  if (point.isEdgePoint || point.offset === 0) return [];
  const at = findDOMPoint(point, root);
  const previous = findDOMPoint(point.moveBackward(1), root);
  const next = at && findDOMPoint(point.moveForward(1), root);
  if (!at || !previous || !next) return [];
  // An emoji takes several units.
  const text = at.node.nodeValue ?? '';
  if (previous.node === at.node) previous.offset = previousBreak(text, at.offset);
  if (next.node === at.node) next.offset = nextBreak(text, at.offset);
  return [measureLetter(previous, at, 'last'), measureLetter(at, next, 'first')];
}

export function getAroundRects(point: AnyPoint, root?: Root): (DOMRect | undefined)[] {
  return getAroundLetters(point, root).map((letter) => letter?.rect);
}

const getWrap = (point: AnyPoint, root?: Root): [upper: Letter, lower: Letter] | null => {
  const [upper, lower] = getAroundLetters(point, root);
  if (!upper || !lower) return null;
  const isWrap = !isRectOnSameLineOfRect(upper.rect, lower.rect) && lower.rect.top > upper.rect.top;
  return isWrap ? [upper, lower] : null;
};

/** Whether the line wraps at the point. */
export function isPointAtEdge(point: AnyPoint, root?: Root): boolean {
  return getWrap(point, root) !== null;
}

const getEdgeRect = ({ rect, isRightToLeft }: Letter, side: 'end' | 'start'): DOMRect => {
  const isRight = (side === 'end') !== isRightToLeft;
  return new DOMRect(isRight ? rect.right : rect.left, rect.top, 0, rect.height);
};

/** The two places of the caret beside a point, behind the letter before it and in front of the next. */
export function findRectsInEdgePoint(point: AnyPoint, root?: Root): DOMRect[] {
  const [before, after] = getAroundLetters(point, root);
  return before && after ? [getEdgeRect(before, 'end'), getEdgeRect(after, 'start')] : [];
}

export function findRectFromPoint(
  point: AnyPoint,
  isHanging: boolean,
  controller: EngineController,
  root?: Root,
): DOMRect | null {
  if (point.isEdgePoint) return findDOMNodeSafely(point.key, root)?.getBoundingClientRect() ?? null;
  const wrap = getWrap(point, root);
  if (wrap) return isHanging ? getEdgeRect(wrap[1], 'start') : getEdgeRect(wrap[0], 'end');
  const text = controller.value.document.getNode(point.key);
  const isAfterNewline = text instanceof TextRecord && text.text[point.offset - 1] === '\n';
  const rects = findDOMRange(Selection.at(point), controller, root)?.getClientRects();
  const rect = isHanging || isAfterNewline ? rects?.[rects.length - 1] : rects?.[0];
  return rect ?? null;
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
  const [end, start] = [getEdgeRect(wrap[0], 'end'), getEdgeRect(wrap[1], 'start')];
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
}

const localCarets = new WeakMap<EngineController, LocalCaret>();

/** Remembers where the user's own caret is shown. */
export function cacheLocalCaret(
  controller: EngineController,
  caret: PlainRect,
  wrapper: Element | null,
): void {
  localCarets.set(getRawController(controller), { caret, wrapper });
}

export const getLocalCaretPosDetail = (controller: EngineController): LocalCaret | undefined =>
  localCarets.get(getRawController(controller));
export const getLocalCaretPos = (controller: EngineController): PlainRect | undefined =>
  localCarets.get(getRawController(controller))?.caret;
