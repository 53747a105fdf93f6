/*
 * Checks sortFoldersForDisplay on a shuffled list that has a nested folder, a missing parent and
 * two folders that are each other's parent.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { expect, it } from 'vitest';
import { sortFoldersForDisplay } from './sortFoldersForDisplay.ts';

it('lists fixed folders first, children after their parent, and cycles last', () => {
  const { inbox, spam } = SystemFolderIds;
  // The folder with a missing parent counts as top level and, having no order, follows 'second'.
  // Neither loop folder has a way in from the top level, so they come last.
  const sorted = sortFoldersForDisplay([
    { id: 'loopA', parentId: 'loopB', order: 0 },
    { id: 'loopB', parentId: 'loopA', order: 0 },
    { id: 'child', parentId: 'first', order: 0 },
    { id: 'unordered', parentId: 'missing' },
    { id: spam },
    { id: 'second', order: 2 },
    { id: inbox },
    { id: 'first', order: 1 },
  ]);
  expect(sorted.map(({ id }) => id)).toEqual([
    inbox,
    spam,
    'first',
    'child',
    'second',
    'unordered',
    'loopA',
    'loopB',
  ]);
});
