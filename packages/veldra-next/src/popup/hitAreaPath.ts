/*
 * Builds SVG path text for the area between two boxes. `hitAreaPath` picks a case from how their
 * edges lie, and the function for that case views the boxes from a suitable corner, so that two
 * drawing routines with signed lengths serve eight directions. The path starts at a corner of the
 * box passed as `smallerRectangle`.
 */
import { type Rectangle, rect } from './rectangle.ts';

interface Boxes {
  smallerRectangle: Rectangle;
  biggerRectangle: Rectangle;
}

interface StraightOptions extends Boxes {
  /** The boxes come with width and height exchanged. */
  swap?: boolean;
  /**
   * Negates `width` as passed in; with `swap` that is a vertical length.
   */
  revertX?: boolean;
  revertY?: boolean;
}

const toPath = (...commands: string[]) =>
  [...commands, 'z'].map((command) => `\n    ${command}`).join('');

/** Joins the boxes where the smaller one's side lies within the bigger one's. */
export function wrapRectanglesStraightly({
  smallerRectangle: { left: x1, top: y1, width, height },
  biggerRectangle: { left: x2, top: y2, height: biggerHeight },
  swap = false,
  revertX = false,
  revertY = false,
}: StraightOptions): string {
  const w1 = revertX ? -width : width;
  const h1 = revertY ? -height : height;
  const h2 = revertY ? -biggerHeight : biggerHeight;
  // With `swap`, `h1` and `h2` are horizontal lengths and `w1` is vertical, while `left` and `top`
  // keep their meaning. The curves then leave the smaller box vertically instead of horizontally.
  return swap
    ? toPath(
        `M ${x1} ${y1}`,
        `Q ${x1} ${y2}, ${x2} ${y2}`,
        `h ${h2}`,
        `Q ${x1 + h1} ${y2}, ${x1 + h1} ${y1}`,
        `v ${w1}`,
        `h ${-h1}`,
      )
    : toPath(
        `M ${x1} ${y1}`,
        `Q ${x2} ${y1}, ${x2} ${y2}`,
        `v ${h2}`,
        `Q ${x2} ${y1 + h1}, ${x1} ${y1 + h1}`,
        `h ${w1}`,
        `v ${-h1}`,
      );
}

/** Joins the boxes where one stands askew to the other. */
export function wrapRectanglesInclined({
  smallerRectangle: smaller,
  biggerRectangle: bigger,
  revertX = false,
  revertY = false,
}: Omit<StraightOptions, 'swap'>): string {
  const { left: x1, top: y1 } = smaller;
  const { left: x2, top: y2 } = bigger;
  const [w1, w2] = revertX ? [-smaller.width, -bigger.width] : [smaller.width, bigger.width];
  const [h1, h2] = revertY ? [-smaller.height, -bigger.height] : [smaller.height, bigger.height];
  // The outline follows the two sides of each box that face the other one, and two curves join
  // their outer corners.
  return toPath(
    `M ${x1} ${y1}`,
    `Q ${x2} ${y1}, ${x2} ${y2}`,
    `v ${h2}`,
    `h ${w2}`,
    `Q ${x1 + w1} ${y2 + h2}, ${x1 + w1} ${y1 + h1}`,
    `v ${-h1}`,
    `h ${-w1}`,
  );
}

/** Returns both boxes as seen from one of their corners. */
const seenFrom =
  (see: (box: Rectangle) => Rectangle) =>
  ({ smallerRectangle, biggerRectangle }: Boxes): Boxes => ({
    smallerRectangle: see(smallerRectangle),
    biggerRectangle: see(biggerRectangle),
  });

const fromRightTop = seenFrom((box) => ({ ...box, left: box.left + box.width }));
const fromLeftBottom = seenFrom((box) => ({ ...box, top: box.top + box.height }));
const fromRightBottom = (boxes: Boxes) => fromRightTop(fromLeftBottom(boxes));
/**
 * Just the lengths are exchanged, so the corner must be chosen before turning: afterwards `left +
 * width` would add a height.
 */
const turned = seenFrom(({ left, top, width, height }) => rect(left, top, height, width));

// Each is named after where the bigger box lies.
export const wrapRight = (boxes: Boxes) => wrapRectanglesStraightly(boxes);
export const wrapRightTop = (boxes: Boxes) => wrapRectanglesInclined(boxes);
export const wrapRightBottom = (boxes: Boxes) =>
  wrapRectanglesInclined({ ...fromLeftBottom(boxes), revertY: true });
export const wrapLeft = (boxes: Boxes) =>
  wrapRectanglesStraightly({ ...fromRightTop(boxes), revertX: true });
export const wrapLeftTop = (boxes: Boxes) =>
  wrapRectanglesInclined({ ...fromRightTop(boxes), revertX: true });
export const wrapLeftBottom = (boxes: Boxes) =>
  wrapRectanglesInclined({ ...fromRightBottom(boxes), revertX: true, revertY: true });
/**
 * A smaller box at [100, 200, 50, 20] is seen from 150, 220. Turned, its height is 50, so `h1` is
 * -50 and leads from x 150 to 100.
 */
export const wrapTop = (boxes: Boxes) =>
  wrapRectanglesStraightly({
    ...turned(fromRightBottom(boxes)),
    swap: true,
    revertX: true,
    revertY: true,
  });
export const wrapBottom = (boxes: Boxes) =>
  wrapRectanglesStraightly({ ...turned(fromRightTop(boxes)), swap: true, revertY: true });

/**
 * Returns the outline of the space between two boxes, without the boxes themselves, or an empty
 * string if one lies inside the other.
 */
export function hitAreaPath({ from, to }: { from: Rectangle; to: Rectangle }): string {
  const boxes = { smallerRectangle: from, biggerRectangle: to };
  const [fromEnd, toEnd] = [from.left + from.width, to.left + to.width];
  const isLower = from.top + from.height > to.top + to.height;
  // Equal tops or equal bottoms still count as within.
  const isWithin = from.top >= to.top && !isLower;
  const isBesides = from.left < to.left || fromEnd > toEnd;
  // Exchanges the boxes once at most, as the strict comparison fails in the second call. Boxes of
  // equal height keep their order.
  if (isBesides && from.height > to.height) return hitAreaPath({ from: to, to: from });
  if (from.left < to.left) {
    if (isWithin) return wrapRight(boxes);
    return isLower ? wrapRightTop(boxes) : wrapRightBottom(boxes);
  }
  if (fromEnd > toEnd) {
    if (isWithin) return wrapLeft(boxes);
    return isLower ? wrapLeftTop(boxes) : wrapLeftBottom(boxes);
  }
  if (isLower) return wrapTop(boxes);
  // Here `from` lies within `to` horizontally and doesn't reach below it, so unless the top of
  // `to` is lower, `from` is inside.
  return to.top > from.top ? wrapBottom(boxes) : '';
}
