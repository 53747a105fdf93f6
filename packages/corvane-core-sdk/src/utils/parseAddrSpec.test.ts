import { expect, it } from 'vitest';
import { parseAddrSpec } from './parseAddrSpec.ts';

it('splits at the at sign without trimming', () => {
  expect(parseAddrSpec('a b@firm').value).toEqual({ localPart: 'a b', domain: 'firm' });
});

it.each(['a@b@c', '@firm', 'clara@', 'clara'])('rejects %s', (text) => {
  expect(parseAddrSpec(text).isErr()).toBe(true);
});
