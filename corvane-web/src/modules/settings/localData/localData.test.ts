import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { dayjs } from 'corvane-utils';
import 'dayjs/locale/fr.js';
import 'dayjs/locale/ru.js';
import 'dayjs/locale/zh-cn.js';
import { afterEach, expect, it } from 'vitest';
import { formatBytes } from './formatBytes.ts';
import { sortFoldersForDisplay } from './sortFoldersForDisplay.ts';

afterEach(() => void dayjs.locale('en'));

it.each([
  [1023, 'en', '1023 B'],
  [1536, 'en', '1.5 KB'],
  [1536, 'fr', '1,5\u00a0Ko'],
  [1536, 'ru', '1,5\u00a0КБ'],
  [1_048_575, 'en', '1024 KB'],
  [2 ** 50, 'zh-cn', '1024 TB'],
])('formats %d bytes in %s as %s', (bytes, language, text) => {
  dayjs.locale(language);
  expect(formatBytes(bytes)).toBe(text);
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
