/*
 * Runs the layout on events written as hour ranges, with one slot group per hour, and compares
 * order, indent, left and width.
 */
import { expect, it } from 'vitest';
import { SLOT_GROUP_HEIGHT } from '../constants.ts';
import { layOutDayEvents } from './layOutDayEvents.ts';

/** Takes "9-10.5" and returns "9-10.5: indent left width". */
function layOut(hours: string[]) {
  const items = hours.map((name) => {
    const [from = 0, to = 0] = name.split('-').map(Number);
    return { name, top: from * SLOT_GROUP_HEIGHT, height: (to - from) * SLOT_GROUP_HEIGHT };
  });
  return layOutDayEvents(items).map(
    ({ name, indent, left, width }) =>
      `${name}: ${indent} ${Math.round(left)} ${Math.round(width)}`,
  );
}

// In the last case, 9.5-11 follows 9-9.5 in the second of three lanes. The third is free by then,
// so it spans two: 2 × 33.3, rounded to 67.
it.each([
  ['gives back-to-back events the full width', ['9-10: 0 0 100', '10-11: 0 0 100']],
  ['shares the width between close starts', ['9-11: 0 0 50', '9.5-10: 0 50 50', '10-11: 1 0 100']],
  ['indents a late start over a long event', ['9-14: 0 0 100', '11-13: 1 0 100', '12-13: 2 0 100']],
  ['never covers the whole end of an event', ['9-13: 0 0 33', '9-12: 0 33 33', '11-12: 0 67 33']],
  [
    'widens into free lanes',
    ['9-11: 0 0 33', '9-9.5: 0 33 33', '9-9.25: 0 67 33', '9.5-11: 0 33 67'],
  ],
])('%s', (_name, expected) => {
  // Each line holds its own input before the colon. Reversing it shows that the layout does the
  // sorting.
  expect(layOut(expected.map((line) => line.replace(/:.*/, '')).reverse())).toEqual(expected);
});
