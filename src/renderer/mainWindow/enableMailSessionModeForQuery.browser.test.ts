import { expect, it } from 'vitest';
import { enableMailSessionModeForQuery } from './enableMailSessionModeForQuery.ts';

it.each([
  [{ folderId: '2', tagId: undefined }, true],
  [{ folderId: '104' }, true],
  [{ folderId: '3' }, false],
  [{ tagId: '12' }, false],
  [{ folderId: '2', hasRead: false }, false],
])('conversations for %o: %s', (query, expected) => {
  expect(enableMailSessionModeForQuery(query)).toBe(expected);
});
