/*
 * Checks how two values of the text area become one replacement, and how a paragraph is shortened
 * around the caret. The helpers put the resting characters around each sample, as in the real text
 * area.
 */
import { expect, it } from 'vitest';
import { describeParagraph, diffTextAreaValue, EMPTY_TEXT_AREA_VALUE } from './textAreaValue.ts';

const [before, behind] = [EMPTY_TEXT_AREA_VALUE.slice(0, 3), EMPTY_TEXT_AREA_VALUE.slice(3)];
const area = (text: string) => before + text + behind;

it.each([
  ['nothing', '', '', '', ''],
  ['a letter', '', 'a', '', 'a'],
  ['a letter behind others', 'ab', 'abc', '', 'c'],
  ['a replaced word', 'teh', 'the', 'eh', 'he'],
  ['an emoji by one that begins alike', 'a👍', 'a👎', '👍', '👎'],
  ['an accent that joins a letter', 'e', 'e\u0301', 'e', 'e\u0301'],
])('finds %s', (_, previous, current, removed, text) => {
  // For "teh" and "the" the range is 4 to 6: three resting characters and the common "t" come
  // first.
  const diff = diffTextAreaValue(area(previous), area(current));
  expect([area(previous).slice(...diff.range), diff.text]).toEqual([removed, text]);
});

it('finds what a soft keyboard deletes although nothing was typed', () => {
  const diff = diffTextAreaValue(EMPTY_TEXT_AREA_VALUE, before.slice(2) + behind);
  expect(diff).toEqual({ range: [1, 3], text: '' });
});

it('has the text around the caret, which typing leaves as the page has changed it', () => {
  // Of 1,500 characters, those from 400 to 900 are kept. One more letter at 700 moves the end to
  // 901 but not the start.
  const text = 'word '.repeat(300);
  const { value, caret } = describeParagraph(text, 700);
  expect(value.length).toBeLessThan(1000);
  const typed = `${value.slice(0, caret)}x${value.slice(caret)}`;
  const next = describeParagraph(`${text.slice(0, 700)}x${text.slice(700)}`, 701);
  expect(next).toEqual({ value: typed, caret: caret + 1 });
  expect(diffTextAreaValue(value, typed, value.length - caret).text).toBe('x');
});
