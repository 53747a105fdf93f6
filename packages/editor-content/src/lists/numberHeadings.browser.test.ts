/*
 * Checks the numbers that headings get from a sequence of entries, and how single numbers are
 * written in several formats. The entries are built by `heading`, and a dash in the expected text
 * stands for a heading without a symbol.
 */
import { formatListNumber } from 'corvane-utils';
import { expect, it } from 'vitest';
import { DEFAULT_HEADING_NUMBER_TYPE, type ListInfo, numberHeadings } from './numberHeadings.ts';

/**
 * Without a `list` argument the heading is unnumbered; an empty object gives it the defaults.
 */
const heading = (headingLevel: number, list?: Partial<ListInfo>) => ({
  headingLevel,
  list: list && {
    listId: 'a',
    level: headingLevel - 1,
    ordered: true,
    task: false,
    checked: false,
    autoLevel: false,
    listStyleType: DEFAULT_HEADING_NUMBER_TYPE,
    ...list,
  },
});
const [h1, h2] = [heading(1, {}), heading(2, {})];
/**
 * Sits at list level 0 despite being a second-level heading, so an unnumbered first-level heading
 * restarts it.
 */
const auto = heading(2, { level: 0, autoLevel: true });
const roman = heading(1, {
  listStyleType: undefined,
  listStyle: { format: 'lowerRoman', text: '(%1)' },
});

it.each([
  [[h1, h2, h2, h1, h2], '1. 1.1 1.2 2. 2.1'],
  [[h2, h1], '1.1 2.'],
  [[heading(1, { start: 5 }), h1], '5. 6.'],
  [[h1, h2, heading(1, { ordered: false }), h2], '1. 1.1 - 1.1'],
  [[heading(1), auto, auto, heading(1), auto], '- 1. 2. - 1.'],
  [[roman, roman], '(i) (ii)'],
])('numbers headings (%#)', (entries, expected) => {
  expect(
    numberHeadings(entries)
      .map((symbol) => symbol?.text ?? '-')
      .join(' '),
  ).toBe(expected);
});

it.each([
  [
    'chineseCounting',
    [10, 11, 20, 101, 110, 1001, 10_010],
    '十 十一 二十 一百零一 一百一十 一千零一 一万零一十',
  ],
  ['upperLetter', [1, 26, 27], 'A Z AA'],
  ['upperRoman', [4, 1994], 'IV MCMXCIV'],
  ['decimalZero', [3, 12], '03 12'],
])('writes %s', (format, values, expected) => {
  expect(values.map((value) => formatListNumber(value, format)).join(' ')).toBe(expected);
});
