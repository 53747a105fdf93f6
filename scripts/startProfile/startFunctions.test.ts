import { expect, test } from 'vitest';
import { listFunctions, writeCompileHint } from './startFunctions.ts';

const code =
  'function a(b){return b.subject}class c{load(d){return this.folder}}const e=async f=>f.name,g=h=>{h.open()};';

test('functions are found where V8 says that they start, in every form', () => {
  const texts = listFunctions(code).map(({ start }) => code.slice(start, start + 3));
  expect(texts).toEqual(['(b)', '(d)', 'asy', 'h=>']);
});

test('a fingerprint outlives other names of the variables, but not another function', () => {
  const prints = listFunctions(code).map(({ fingerprint }) => fingerprint);
  const renamed = code.replaceAll(/\b([a-h])\b/g, '$1Q');
  expect(listFunctions(renamed).map(({ fingerprint }) => fingerprint)).toEqual(prints);
  expect(listFunctions(code.replace('subject', 'sender'))[0]?.fingerprint).not.toBe(prints[0]);
});

test('a compile hint holds the distances between the functions', () => {
  expect(writeCompileHint([14, 42, 1024])).toBe('//# functionsCalledOnLoad=c4Bs9B\n');
});
