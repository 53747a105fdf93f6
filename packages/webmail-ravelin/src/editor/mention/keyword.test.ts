/*
 * Checks what counts as a keyword: 50 characters pass and 51 do not, fill characters vanish, and
 * double blanks pass only during composition.
 */
import { expect, test } from 'vitest';
import { readKeyword } from './keyword.ts';

test.each([
  ['@', ''],
  ['@Ann\u200b Sm', 'Ann Sm'],
  [`@${'x'.repeat(50)}`, 'x'.repeat(50)],
  [`@${'x'.repeat(51)}`, undefined],
  ['@ ', undefined],
  ['@Ann, ', undefined],
  ['Ann', undefined],
  ['', undefined],
])('reads "%s" as a search for %j', (text, keyword) => {
  expect(readKeyword(text, false)).toBe(keyword);
});

test('lets an input method write with blanks', () => {
  expect(readKeyword('@zhang  san', true)).toBe('zhang  san');
});
