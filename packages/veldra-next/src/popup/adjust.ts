import type { Offset, Rectangle } from './rectangle.ts';

export type Axis = 'x' | 'y';

/** What a box occupies on one axis. */
interface Span {
  start: number;
  size: number;
}

/** A popup that is cut off more than this covers its trigger instead. */
const leastSize = 80;

const getSpan = ({ left, top, width, height }: Rectangle, axis: Axis): Span =>
  axis === 'x' ? { start: left, size: width } : { start: top, size: height };

const getOverflow = ({ start, size }: Span, bounds: Span) =>
  Math.max(bounds.start - start, start + size - (bounds.start + bounds.size), 0);

function slideInto({ start, size }: Span, bounds: Span): Span {
  const fitting = Math.min(size, bounds.size);
  const last = bounds.start + bounds.size - fitting;
  return { start: Math.max(bounds.start, Math.min(start, last)), size: fitting };
}

/** Cuts off what is out of bounds at the end that faces away from the trigger. */
function cutInto(span: Span, base: number, bounds: Span): Span {
  if (getOverflow(span, bounds) === 0) return span;
  const isAfterBase = span.start + span.size / 2 > base;
  const end = span.start + span.size;
  const start = isAfterBase ? span.start : Math.max(span.start, bounds.start);
  const size = (isAfterBase ? Math.min(end, bounds.start + bounds.size) : end) - start;
  const cut = { start, size };
  const isUsable = size >= Math.min(span.size, leastSize) && getOverflow(cut, bounds) === 0;
  return isUsable ? cut : slideInto(span, bounds);
}

/**
 * Keeps a popup's box inside the bounds: at the other side of the base point if there is more room,
 * shifted along the other axis, and reduced where it can't fit.
 */
export function adjust(
  box: Rectangle,
  bounds: Rectangle,
  { flip, translate }: { flip: { axis: Axis; base: Offset }; translate: Axis },
): { rectangle: Rectangle; flipAxis?: Axis } {
  const base = flip.base[flip.axis];
  const own = getSpan(box, flip.axis);
  const mirrored = { start: 2 * base - own.start - own.size, size: own.size };
  const mainBounds = getSpan(bounds, flip.axis);
  const isFlipped = getOverflow(mirrored, mainBounds) < getOverflow(own, mainBounds);
  const main = cutInto(isFlipped ? mirrored : own, base, mainBounds);
  const cross = slideInto(getSpan(box, translate), getSpan(bounds, translate));
  const [x, y] = flip.axis === 'x' ? [main, cross] : [cross, main];
  const rectangle = { left: x.start, top: y.start, width: x.size, height: y.size };
  return isFlipped ? { rectangle, flipAxis: flip.axis } : { rectangle };
}
