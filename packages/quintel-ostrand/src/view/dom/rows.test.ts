/*
 * Checks the row and scroll calculations with plain numbers, without a page.
 */
import { expect, it } from 'vitest';
import { fitRows, mergeRects } from './rows.ts';
import { getScrollDistance } from './scrolling.ts';

const rect = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  width,
  height,
});

it('gives boxes the height of their line and joins those that touch', () => {
  const rows = [
    { top: 10, height: 20 },
    { top: 30, height: 20 },
  ];
  // The last box begins at 60, below both rows, and is dropped.
  const boxes = [
    rect(0, 14, 10, 12),
    rect(10, 12, 5, 16),
    rect(16.6, 12, 5, 16),
    rect(0, 60, 5, 5),
  ];
  const fitted = fitRows(rows, boxes, { left: 0, top: 10 });
  expect(fitted).toEqual([rect(0, 0, 10, 20), rect(10, 0, 5, 20), rect(16.6, 0, 5, 20)]);
  // 15 and 16.6 round to 15 and 17, so the gap stays.
  expect(mergeRects(fitted)).toEqual([rect(0, 0, 15, 20), rect(16.6, 0, 5, 20)]);
});

it('scrolls no further than until the caret is in sight', () => {
  const view = { top: 100, bottom: 200 };
  expect(getScrollDistance({ top: 120, bottom: 140 }, view)).toBe(0);
  // The expected distances include a margin of 8: 95 - 100 - 8 is -13, and 210 - 200 + 8 is 18.
  expect(getScrollDistance({ top: 95, bottom: 115 }, view)).toBe(-13);
  expect(getScrollDistance({ top: 190, bottom: 210 }, view)).toBe(18);
  // A caret higher than the view shows its top.
  expect(getScrollDistance({ top: 150, bottom: 400 }, view)).toBe(42);
});
