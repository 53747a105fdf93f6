/** A box in CSS pixels, from the page's top left corner. */
export interface Rectangle {
  left: number;
  top: number;
  /**
   * The far edges aren't stored: they are `left + width` and `top + height`.
   */
  width: number;
  height: number;
}

export interface Offset {
  x: number;
  y: number;
}

/**
 * Takes the width before the height, and `turned` relies on this order to exchange them.
 */
export const rect = (left: number, top: number, width: number, height: number): Rectangle => ({
  left,
  top,
  width,
  height,
});

export const rectFrom = (numbers: readonly [number, number, number, number]): Rectangle =>
  rect(...numbers);

export const offset = (x: number, y: number): Offset => ({ x, y });

export const offsetFrom = (numbers: readonly [number, number]): Offset => offset(...numbers);
