import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { expect, it } from 'vitest';
import { formatBytes } from './formatBytes.ts';
import { sortFoldersForDisplay } from './sortFoldersForDisplay.ts';

it.each([
  [1023, 'en', '1023 B'],
  [1536, 'en', '1.5 KB'],
  [1536, 'de_DE', '1,5 KB'],
  [1_048_575, 'en', '1,024 KB'],
  [2 ** 50, 'zh_CN', '1,024 TB'],
])('formats %d bytes in %s as %s', (bytes, language, text) => {
  expect(formatBytes(bytes, language)).toBe(text);
});

it('lists fixed folders first, children after their parent, and cycles last', () => {
  const { inbox, spam } = SystemFolderIds;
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
