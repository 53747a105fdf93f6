import { expect, it } from 'vitest';
import { placeAtMouse } from './placeAtMouse.ts';

const viewport = { width: 1920, height: 440 };
const anchorWith = (above: number, below: number) => ({
  top: above,
  bottom: viewport.height - below,
});

it.each([
  ['below with room for it', 400, anchorWith(0, 154), 150, { left: 400, top: 290 }],
  ['above with more room there', 400, anchorWith(300, 100), 150, { left: 400, top: 146 }],
  ['below with as much room as above', 400, anchorWith(100, 100), 900, { left: 400, top: 344 }],
  ['inside the right edge', 1900, anchorWith(0, 400), 150, { left: 1620, top: 44 }],
  ['inside the left edge', -20, anchorWith(0, 400), 150, { left: 0, top: 44 }],
])('a popover stands %s', (_, mouseX, anchor, height, place) => {
  const popover = { width: 300, height };
  expect(placeAtMouse({ mouseX, anchor, popover, viewport, offset: 4 })).toEqual(place);
});

it('begins at the left edge when it is wider than the window', () => {
  const popover = { width: 2000, height: 10 };
  const anchor = anchorWith(0, 400);
  expect(placeAtMouse({ mouseX: 900, anchor, popover, viewport, offset: 4 }).left).toBe(0);
});
