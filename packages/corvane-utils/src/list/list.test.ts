import { expect, it } from 'vitest';
import {
  addItemToUniqueList,
  filterRecover,
  notNull,
  notUndefined,
  removeItemFromUniqueList,
} from './index.ts';

it('puts replacements back where their items stood', () => {
  const { filtered, recover } = filterRecover([1, 2, 3, 4, 5], (item) => item % 2 === 0);
  expect(filtered).toEqual([2, 4]);
  expect(recover([20])).toEqual([1, 20, 3, 4, 5]);
  expect(recover([20, 40, 60])).toEqual([1, 20, 3, 40, 5]);
});

it('changes a unique list only where there is something to change', () => {
  const list = ['a', 'b'];
  expect(addItemToUniqueList(list, 'b')).toBe(list);
  expect(addItemToUniqueList(list, 'c')).toEqual(['a', 'b', 'c']);
  expect(removeItemFromUniqueList(list, 'c')).toBe(list);
  expect(removeItemFromUniqueList(['a', 'b', 'a'], 'a')).toEqual(['b', 'a']);
});

it('filters out what is missing', () => {
  const list: (number | null | undefined)[] = [0, undefined, null];
  const numbers: number[] = list.filter(notUndefined).filter(notNull);
  expect(numbers).toEqual([0]);
});
