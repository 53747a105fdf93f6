import { EVENT_CLASS } from '../constants.ts';
import { clamp } from '../utils/helpers.ts';

/** In page coordinates. */
export interface Point {
  x: number;
  y: number;
}

/** In page coordinates. */
export interface Box {
  top: number;
  left: number;
  right: number;
  bottom: number;
}

export interface ClientPoint {
  clientX: number;
  clientY: number;
}

type BoxOrPoint = Pick<Box, 'top' | 'left'> & Partial<Box>;

export function getBoundsForNode(node: Element): Box {
  const { top, left, right, bottom } = node.getBoundingClientRect();
  return {
    top: top + scrollY,
    left: left + scrollX,
    right: right + scrollX,
    bottom: bottom + scrollY,
  };
}

export function objectsCollide(a: BoxOrPoint, b: BoxOrPoint): boolean {
  return (
    a.top <= (b.bottom ?? b.top) &&
    b.top <= (a.bottom ?? a.top) &&
    a.left <= (b.right ?? b.left) &&
    b.left <= (a.right ?? a.left)
  );
}

/** A point on a shared edge belongs to the box below or to the right. */
export function pointInBox(box: Box, { x, y }: Point): boolean {
  return y >= box.top && y < box.bottom && x >= box.left && x < box.right;
}

export function distanceToBox(box: Box, { x, y }: Point): number {
  return Math.hypot(x - clamp(x, box.left, box.right), y - clamp(y, box.top, box.bottom));
}

/** The index of the cell at `x`, or of the nearest one. */
export function getSlotAtX(rowBox: Box, x: number, rtl: boolean, slots: number): number {
  const offset = rtl ? rowBox.right - x : x - rowBox.left;
  return clamp(Math.floor((offset / (rowBox.right - rowBox.left)) * slots), 0, slots - 1);
}

/** The topmost element at the point, unless something outside `node`, such as a menu, covers it. */
export function getNodeFromPoint(node: Element, { clientX, clientY }: ClientPoint) {
  const topmost = document.elementFromPoint(clientX, clientY);
  return topmost && node.contains(topmost) ? topmost : undefined;
}

export function getEventNodeFromPoint(node: Element, point: ClientPoint): Element | undefined {
  return (
    getNodeFromPoint(node, point)?.closest(`.${EVENT_CLASS}, .vsg-addons-dnd-event`) ?? undefined
  );
}

export function isEvent(node: Element, point: ClientPoint): boolean {
  return getEventNodeFromPoint(node, point) !== undefined;
}
