import { expect, it } from 'vitest';
import { foldText, toSpellingsPattern } from './foldText.ts';

it.each([
  ['ısparta', 'ISPARTA'],
  ['istanbul', 'İstanbul'],
  ['kapı', 'KAPI'],
  ['отчет', 'ОТЧЁТ'],
  ['duong', 'Đường'],
  ['zoe', 'Zoe\u0308'],
  ['łódź', 'Lodz'],
  ['pdf', 'ＰＤＦ'],
  ['가나', '가나'.normalize('NFD')],
])('finds %s in %s', (keyword, text) => {
  expect(foldText(text)).toBe(foldText(keyword));
});

it.each([
  // Each is a letter of its own.
  ['мои', 'мой'],
  ['かき', 'かぎ'],
  ['ดี', 'ดา'],
])('tells %s from %s', (one, other) => {
  expect(foldText(one)).not.toBe(foldText(other));
});

it.each([
  ['ısparta', 'Isparta'],
  ['İZMİR', 'izmir'],
  ['zoe', 'Zoë'],
  ['елка', 'Ёлка'],
  ['a.b', 'A.B'],
])('marks %s in %s', (keyword, text) => {
  const pattern = new RegExp(toSpellingsPattern(keyword), 'iu');
  expect(pattern.exec(`1 ${text} 2`)?.[0]).toBe(text);
  expect(pattern.test('axb')).toBe(false);
});
