/*
 * Checks the placing of an element on one axis and the fitting of a segment into a range, with one
 * table of cases each.
 */
import { expect, test } from 'vitest';
import { fitIntoRange, type Length, placementAligner } from './placementAligner.ts';

// A share sets the element's middle, so 25% gives 1280 * 0.25 - 400 / 2 = 120.
test.each<[start: Length | undefined, end: Length | undefined, position: number]>([
  [24, 10, 24],
  ['50%', undefined, 440],
  ['25%', 10, 120],
  ['150%', undefined, -200],
  ['some', undefined, -200],
  [undefined, 24, 856],
  [undefined, '25%', 760],
  [undefined, undefined, 440],
])('places 400 of 1280 pixels by %s and %s', (start, end, position) => {
  expect(placementAligner(start, end)(400, 1280)).toBe(position);
});

test.each([
  ['fits', 20, 50, 20],
  ['starts too early', -5, 50, 0],
  ['ends too late', 70, 50, 50],
  ['is too long and sticks out at the end', 10, 150, -50],
  ['is too long and sticks out at the start', -10, 150, 0],
])('fits a segment into 0 to 100 that %s', (_, start, size, fitted) => {
  expect(fitIntoRange(start, size, 0, 100)).toBe(fitted);
});
