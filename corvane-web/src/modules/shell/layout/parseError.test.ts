import { expect, it } from 'vitest';
import { parseError } from './parseError.ts';

it.each([
  [new TypeError('bad'), 'TypeError', 'bad'],
  [{ name: 'Odd', message: 7 }, 'Odd', '{"name":"Odd","message":7}'],
  [{ a: 'x'.repeat(2000) }, 'UnknownError', `{"a":"${'x'.repeat(994)}`],
  [null, 'UnknownError', 'Unknown error'],
  [1n, 'UnknownError', 'Unknown error'],
])('describes thrown value %#', (thrown, name, message) => {
  expect(parseError(thrown)).toEqual({ name, message });
});
