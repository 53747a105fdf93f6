import { expect, it } from 'vitest';
import { mergeTables } from './mergeTables.ts';

it('merges tables and names a key that two of them define', () => {
  expect(mergeTables({ a: 1 }, { b: 2 })).toEqual({ a: 1, b: 2 });
  expect(() => mergeTables({ a: 1 }, { b: 2 }, { a: 1 })).toThrow('Duplicate key: a');
});
