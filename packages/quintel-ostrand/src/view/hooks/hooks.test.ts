/*
 * Checks the plain functions behind some hooks without rendering: the comparison of two key lists,
 * the CSS size for font-size marks, and which value of a burst reaches an observer.
 */
import { expect, it, vi } from 'vitest';
import { Mark } from '../../model/index.ts';
import { formatFontSize } from './formatFontSize.ts';
import { createScheduleObserver } from './useObservable.ts';
import { diffArray } from './useVisibles.ts';

it('tells what a change of the visible blocks was', () => {
  const diff = { inserted: ['c'], deleted: ['a'], remained: ['b'] };
  expect(diffArray(['a', 'b'], ['b', 'c'])).toEqual(diff);
});

it('shows the usual font size and those of word processors larger, and leaves the others', () => {
  const format = (data?: object) => formatFontSize(data && Mark.create({ type: 'fontSize', data }));
  expect([format(), format({}), format({ value: 16 })]).toEqual(['', '', '']);
  expect(format({ value: 14 })).toBe('14.667px');
  // 10.5 × 14.667 / 14 is about 11.0003, close enough for the default precision of two digits.
  expect(Number.parseFloat(format({ value: 10.5, szUnit: 'pt' }))).toBeCloseTo(11);
});

it('hands over the last value of a burst', async () => {
  const observer = vi.fn<(value: number) => void>();
  const run = async (schedule: 'macrotask' | 'microtask', ...values: number[]) => {
    observer.mockClear();
    const { scheduled } = createScheduleObserver(observer, schedule);
    for (const value of values) scheduled(value);
    // This timer is set after the observer's own, so that one has fired before the calls are read.
    await new Promise((resolve) => setTimeout(resolve));
    return observer.mock.calls.flat();
  };
  expect(await run('macrotask', 1, 2)).toEqual([2]);
  // The 0 replaces the timer that would have delivered 2, and this schedule hands over truthy
  // values only.
  expect(await run('macrotask', 1, 2, 0)).toEqual([]);
  expect(await run('microtask', 1, 2, 0)).toEqual([0]);
});
