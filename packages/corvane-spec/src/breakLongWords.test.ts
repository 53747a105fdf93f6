import { expect, it } from 'vitest';
import { breakLongWords } from './breakLongWords.ts';

it('breaks the words that nobody needs whole, and keeps each letter', () => {
  const subject = `Re: ${'😀W'.repeat(50_000)} end`;
  const words = breakLongWords(subject).split(' ');
  expect(words.join('')).toBe(subject.replaceAll(' ', ''));
  expect(Math.max(...words.map(({ length }) => length))).toBeLessThan(1000);
});

it.each([
  ['an address', `https://northmere.example/?next=${'%2Fquay'.repeat(500)}`],
  ['a text', 'Berth 3 is free. '.repeat(1000)],
  ['a text in Chinese', '海云八号预计下周二上午八点抵达锚地，'.repeat(1000)],
])('leaves %s as it is', (_name, text) => {
  expect(breakLongWords(text)).toBe(text);
});
