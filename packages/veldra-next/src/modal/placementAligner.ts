/** Pixels, or a percentage of the window such as "50%". */
export type Length = number | string;

export interface EdgePlacement {
  left?: Length;
  right?: Length;
  top?: Length;
  bottom?: Length;
}

/** Where a layer stands in the window. */
export type WindowPlacement = 'center' | EdgePlacement;

/** Returns a text's share of the window; 0 for a text that isn't a percentage up to 100. */
function parseShare(text: string): number {
  const [, digits] = /^(\d+)%$/.exec(text) ?? [];
  const percentage = Number(digits);
  return percentage <= 100 ? percentage / 100 : 0;
}

/** Places an element on one axis: by its start edge if that is given, else by its end edge. */
export function placementAligner(start?: Length, end?: Length) {
  return (size: number, windowSize: number): number => {
    if (typeof start === 'number') return start;
    if (start !== undefined) return Math.floor(windowSize * parseShare(start) - size / 2);
    if (typeof end === 'number') return windowSize - end - size;
    if (end !== undefined) {
      return Math.ceil(windowSize - windowSize * parseShare(end) - size / 2);
    }
    return Math.floor(windowSize * 0.5 - size / 2);
  };
}

/** Moves a segment into a range. One that is too long keeps the edge that it sticks out at. */
export function fitIntoRange(start: number, size: number, min: number, max: number): number {
  if (max <= min || start < min) return min;
  return start + size > max ? max - size : start;
}
