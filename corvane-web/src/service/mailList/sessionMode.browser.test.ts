/*
 * Checks which queries group conversations, with the ids written out as literals.
 */
import { expect, it } from 'vitest';
import { enableSessionModeForWebmailServerApi } from './sessionMode.ts';

/**
 * Folder 120 is refused through its topParentId, 3.
 */
const folders = [{ id: '120', topParentId: '3' }];

// A key counts even if its value is undefined, so folder 2 with such a tagId gives false.
it.each([
  [{ folderId: '2' }, true],
  [{ folderId: '5' }, false],
  [{ folderId: '120' }, false],
  [{ folderId: '' }, true],
  [{ flagId: '1' }, true],
  [{ tagId: '11' }, false],
  [{ tagId: '12' }, true],
  [{ folderId: '2', tagId: undefined }, false],
  [{}, false],
])('groups conversations for %j: %s', (query, isEnabled) => {
  expect(enableSessionModeForWebmailServerApi(query, { folders })).toBe(isEnabled);
});
