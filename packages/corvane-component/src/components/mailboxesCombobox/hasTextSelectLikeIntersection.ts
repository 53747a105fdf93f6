export interface Point {
  x: number;
  y: number;
}

type Box = Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>;

/** Whether a mouse that marks from one point to another marks a box, as it would mark a word. */
export function hasTextSelectLikeIntersection(
  { top, bottom, left, right }: Box,
  from: Point,
  to: Point,
): boolean {
  const isForward = from.y < to.y || (from.y === to.y && from.x <= to.x);
  const [start, end] = isForward ? [from, to] : [to, from];

  const isOnFirstLine = top <= start.y && start.y <= bottom && bottom <= end.y;
  if (isOnFirstLine) return right >= start.x;
  const isOnLastLine = top <= end.y && end.y <= bottom && top >= start.y;
  if (isOnLastLine) return left <= end.x;
  const isBetween = top > start.y && bottom < end.y;
  if (isBetween) return true;
  const isOnOnlyLine = top <= end.y && bottom >= start.y;
  return isOnOnlyLine && right >= Math.min(start.x, end.x) && left <= Math.max(start.x, end.x);
}
