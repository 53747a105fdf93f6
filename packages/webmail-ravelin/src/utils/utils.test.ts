import { expect, test } from 'vitest';
import { clone } from './clone.ts';
import { fixColor, formatColor } from './colorUtils.ts';
import { addMonthsToDate, getDayNames, getIntByRange, parseDate } from './dateUtils.ts';

test('clone copies plain records and lists only', () => {
  const shared = new Date();
  const source = { list: [{ a: 1 }], shared, none: null };
  const copy = clone(source);
  expect(copy).toEqual(source);
  expect(copy.list[0]).not.toBe(source.list[0]);
  expect(copy.shared).toBe(shared);
  expect(clone('text')).toBeUndefined();
  const circular: { self?: object } = {};
  circular.self = circular;
  expect(clone(circular)).toEqual({});
});

test('colors', () => {
  expect(fixColor('rgb(255, 0, 10)')).toBe('#FF000A');
  expect(fixColor('rgba(1, 2, 3, 0.5)')).toBe('rgba(1, 2, 3, 0.5)');
  expect(['ABCDEF', 'Transparent', '#Fff', ''].map(formatColor)).toEqual([
    '#abcdef',
    'transparent',
    '#fff',
    '',
  ]);
});

test('adding months ends on the last day of a shorter month', () => {
  const add = (date: Date, count: number) => addMonthsToDate(date, count);
  expect(add(new Date(2024, 0, 31, 10), 1)).toEqual(new Date(2024, 1, 29));
  expect(add(new Date(2024, 1, 29, 10), 12)).toEqual(new Date(2025, 1, 28));
  expect(add(new Date(2024, 2, 15, 10), -3)).toEqual(new Date(2023, 11, 15, 10));
});

test('reads dates in the usual formats', () => {
  const march = new Date(2024, 2, 4);
  for (const text of [
    '2024-3-4',
    'Mar 4, 2024',
    'March 4,2024',
    '4-Mar-2024',
    '3/4/2024',
    '3.4.24',
  ]) {
    expect(parseDate(text), text).toEqual(march);
  }
  expect(parseDate('4/3/2024', true)).toEqual(march);
  expect(parseDate('25/12/2024')).toEqual(new Date(2024, 11, 25));
  expect(parseDate('1970-1-1')).toEqual(new Date(1970, 0, 1));
  expect(parseDate('2024-2-30')).toBeUndefined();
  expect(parseDate('soon')).toBeUndefined();
});

test('digits and day names', () => {
  expect(getIntByRange('2024-01', 0, 2, 4)).toBe('2024');
  expect(getIntByRange('2024-01', 5, 1, 2)).toBe('01');
  expect(getIntByRange('2024-01', 4, 1, 2)).toBeUndefined();
  expect(getDayNames()).toHaveLength(21);
  expect(getDayNames()[7]).toBe('Sun');
});
