import { expect, it } from 'vitest';
import { diffTextAreaValue, EMPTY_TEXT_AREA_VALUE } from './textAreaValue.ts';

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
  const diff = diffTextAreaValue(area(previous), area(current));
  expect([area(previous).slice(...diff.range), diff.text]).toEqual([removed, text]);
});

it('finds what a soft keyboard deletes although nothing was typed', () => {
  const diff = diffTextAreaValue(EMPTY_TEXT_AREA_VALUE, before.slice(2) + behind);
  expect(diff).toEqual({ range: [1, 3], text: '' });
});
