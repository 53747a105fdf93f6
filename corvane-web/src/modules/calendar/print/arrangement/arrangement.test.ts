/*
 * Checks the two layout functions with tables of small cases, in which an event is just an id with
 * a start and an end. The numbers are scaled to milliseconds from 0, which is also the start of
 * the day or week under test, so they compare directly with the expected rows and columns. Results
 * are flattened to short strings so that a whole layout can be checked at once.
 */
import { expect, it } from 'vitest';
import { arrangeOneDayEvents } from './dayLayout.ts';
import { arrangeWeekEventInDayMode } from './weekLayout.ts';

/**
 * The order of the keys becomes the order of the events, which matters to the week layout, as it
 * fills its rows in the given order.
 */
const toEvents = (spans: Record<string, readonly [number, number]>, unitMs: number) =>
  Object.entries(spans).map(([id, [start, end]]) => ({
    id,
    allDay: false,
    start: start * unitMs,
    end: end * unitMs,
  }));

// Spans are in minutes. A result reads "id start+length column+width/columns".
it.each<[string, Record<string, [number, number]>, string[]]>([
  ['nothing', {}, []],
  ['a short event', { a: [540, 550], b: [560, 600] }, ['a 540+30 0+1/2', 'b 560+40 1+1/2']],
  ['seconds', { a: [540.5, 600.5] }, ['a 541+60 0+1/1']],
  ['events in a row', { a: [0, 60], b: [60, 120] }, ['a 0+60 0+1/1', 'b 60+60 0+1/1']],
  [
    'room to the right',
    { r: [0, 30], q: [0, 60], p: [0, 90], s: [60, 90] },
    ['p 0+90 0+1/3', 'q 0+60 1+1/3', 's 60+30 1+2/3', 'r 0+30 2+1/3'],
  ],
  ['a day and more', { day: [0, 1440], longer: [0, 1441] }, ['day 0+1440 0+1/1']],
  [
    'midnight',
    { ended: [-60, 0], moment: [0, 0], late: [1410, 1500], next: [1440, 1500] },
    ['moment 0+30 0+1/1', 'late 1410+90 0+1/1'],
  ],
])('arranges a day with %s', (_name, spans, expected) => {
  // The minimum of 30 is why `a`, from 540 to 550, comes out as 540+30 and has to share the width
  // with `b` at 560.
  const options = { minMinutes: 30, startOfDayTimestamp: 0 };
  const arranged = arrangeOneDayEvents(toEvents(spans, 60_000), options).map(
    ({ event, arrangedBlock: b }) =>
      `${event.id} ${b.rowStart}+${b.rowLength} ${b.columnStart}+${b.columnLength}/${b.columnCount}`,
  );
  expect(arranged).toEqual(expected);
});

// Spans are in days.
it.each<[string, Record<string, [number, number]>, string[][]]>([
  ['overlaps', { a: [0, 1], b: [0, 3], c: [1, 2] }, [['a 0+1', 'c 1+1'], ['b 0+3']]],
  ['a night', { a: [0.95, 1.05] }, [['a 0+2']]],
  ['a longer event', { a: [-1, 8] }, [['<a 0+7>']]],
  ['midnight', { ended: [-0.1, 0], moment: [2, 2], next: [7, 8] }, [['moment 2+1']]],
])('arranges a week with %s', (_name, spans, expected) => {
  const rows = arrangeWeekEventInDayMode(toEvents(spans, 86_400_000), { startOfWeekTimestamp: 0 });
  // The signs `<` and `>` mark what lies outside the week: an event from day -1 to day 8 is cut to
  // 0+7 and gets both.
  const described = rows.map((row) =>
    row.map(({ arrangedBlock: { id, columnStart, columnLength }, ...edges }) => {
      const text = `${id} ${columnStart}+${columnLength}`;
      return `${edges.isStartTimeBeforeView ? '<' : ''}${text}${edges.isEndTimeAfterView ? '>' : ''}`;
    }),
  );
  expect(described).toEqual(expected);
});
