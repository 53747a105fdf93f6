/*
 * Moves and sizes an element by inline pixel styles. `prepareApply` measures and returns the
 * fields that differ from the target, `performApply` writes those numbers, and `revertApply`
 * clears the four styles.
 */
import { eleRect } from './measure.ts';
import type { Rectangle } from './rectangle.ts';

/**
 * `auto` parses to NaN, which becomes 0.
 */
const toWholePixels = (length: string) => Number.parseInt(length, 10) || 0;

/** Returns what must be written to move and size the element to the rectangle. */
export function prepareApply(element: HTMLElement, target: Rectangle): Partial<Rectangle> {
  const { position, left, top } = getComputedStyle(element);
  const computed = { left: toWholePixels(left), top: toWholePixels(top) };
  // `left` and `top` have no effect on a static element.
  if (position === 'static') element.style.position = 'relative';
  const current = eleRect(element);
  const fields: Partial<Rectangle> = {};
  for (const name of ['left', 'top'] as const) {
    if (current[name] === target[name]) continue;
    // Page distance and computed offset add up: from 100 to 130 with a computed `left` of 10 gives
    // 40.
    fields[name] = Math.floor(target[name] - current[name] + computed[name]);
  }
  for (const name of ['width', 'height'] as const) {
    if (current[name] !== target[name]) fields[name] = Math.floor(target[name]);
  }
  return fields;
}

const fieldNames = ['width', 'height', 'left', 'top'] as const;

export function performApply(element: HTMLElement, fields: Partial<Rectangle>): void {
  for (const name of fieldNames) {
    if (typeof fields[name] === 'number') element.style[name] = `${fields[name]}px`;
  }
}

export function revertApply(element: HTMLElement): void {
  for (const name of fieldNames) element.style[name] = '';
}
