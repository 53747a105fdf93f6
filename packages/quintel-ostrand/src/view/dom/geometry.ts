/** Rectangles overlap on one line by more than this share of the lower one. */
export const SAME_LINE_THRESHOLD = 0.5;
/** Some touch devices place neighbours so that they overlap by a part of a pixel. */
export const APPROXIMATE_THEREHOLD = 1;

export const CURSOR_WIDTH = 1;
/** Between a picture and the caret beside it. */
export const CURSOR_EDGE_OFFSET = 2;
export const CURSOR_EDGE_MAX_HEIGHT = 48;

export interface PlainRect {
  left: number;
  top: number;
  width: number;
  height: number;
}

type Band = Pick<DOMRect, 'top' | 'bottom' | 'height'>;

export const approximateEqual = (a: number, b: number): boolean =>
  Math.abs(a - b) <= APPROXIMATE_THEREHOLD;

/** An emoji or a raised word is on the line of its neighbours although its height differs. */
export function isRectOnSameLineOfRect(a: Band, b: Band): boolean {
  if (a.bottom === b.bottom) return true;
  if (a.top > b.bottom || b.top > a.bottom) return false;
  const height = Math.min(a.height, b.height);
  const overlap = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
  return height === 0 || overlap / height > SAME_LINE_THRESHOLD;
}

export const toPlainRect = ({ left, top, width, height }: PlainRect): PlainRect => ({
  left,
  top,
  width,
  height,
});

/** How far a place lies from a stretch; 0 inside. */
export const getDistance = (place: number, start: number, end: number): number =>
  Math.max(start - place, place - end, 0);
