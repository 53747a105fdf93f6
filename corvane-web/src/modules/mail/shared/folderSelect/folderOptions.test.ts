import { expect, it } from 'vitest';
import {
  buildFolderOptions,
  type FolderOptionRules,
  searchFolderOptions,
} from './folderOptions.ts';

const folders = [
  { id: 'mail pop', parentId: '', isPopAccount: true },
  { id: 'mail child', parentId: 'mail top' },
  { id: 'mail top', parentId: '' },
  { id: 'other', parentId: 'mail top' },
  { id: 'mail below inbox', parentId: '2' },
  { id: '2', parentId: '', isSystem: true },
].map((folder) => ({ isSystem: false, isPopAccount: false, ...folder }));

const search = (rules: FolderOptionRules) =>
  searchFolderOptions(
    buildFolderOptions(folders, (id) => id, rules),
    ' MAIL ',
  ).map(
    ({ pathSegments, name, disabled }) => [...pathSegments, name].join('/') + (disabled ? '!' : ''),
  );

it.each<[FolderOptionRules, string[]]>([
  [{}, ['mail top', 'mail top/mail child', 'mail below inbox']],
  [{ disabledFolderIds: ['mail top'] }, ['mail top!', 'mail top/mail child!', 'mail below inbox']],
  [
    { hiddenFolderIds: ['mail top'], enableSystemFolder: true, enablePopFolder: true },
    ['2/mail below inbox', 'mail pop'],
  ],
])('searches the names of the folders that %j offers', (rules, expected) => {
  expect(search(rules)).toEqual(expected);
});
