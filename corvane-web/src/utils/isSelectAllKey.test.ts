import { expect, it } from 'vitest';
import { isSelectAllKey } from './isSelectAllKey.ts';

it.each([
  ['English', 'a', 'KeyA', true],
  ['French', 'a', 'KeyQ', true],
  ['French', 'q', 'KeyA', false],
  ['Russian', 'ф', 'KeyA', true],
  ['Capitals Lock', 'A', 'KeyA', true],
])('%s keyboard: %s on %s', (_layout, key, code, expected) => {
  const press = { key, code, ctrlKey: true, metaKey: false, altKey: false };
  expect(isSelectAllKey(press)).toBe(expected);
  expect(isSelectAllKey({ ...press, ctrlKey: false })).toBe(false);
});
