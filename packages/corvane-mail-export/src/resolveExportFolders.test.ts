/*
 * Checks the order of resolved folders and the parent links they keep. Folders are written as
 * `id<parentId` on both sides, so one string shows both.
 */
import { expect, it } from 'vitest';
import { type MailExportScope, resolveExportFolders } from './resolveExportFolders.ts';

const availableFolders = ['c<b', 'x<y', 'y<x', 'b<a', 'a', 'orphan<gone', 'self<self'].map(
  (text) => {
    const [id = '', parentId] = text.split('<');
    return { id, name: id, parentId };
  },
);

function resolve(scope: MailExportScope) {
  return resolveExportFolders({ availableFolders, scope }).applyOnOk((folders) =>
    folders.map(({ id, parentId }) => (parentId ? `${id}<${parentId}` : id)).join(' '),
  ).value;
}

it('orders parents first, and loses no folder to a missing parent or a cycle', () => {
  // `x` and `y` are each other's parent; `x` comes first in the list, so it becomes the top and
  // `y` hangs below it.
  expect(resolve({ type: 'account' })).toBe('a b<a c<b orphan x y<x self');
});

it('makes the selected folder the top of its subtree', () => {
  expect(resolve({ type: 'folder', folderId: 'b' })).toBe('b c<b');
  expect(resolve({ type: 'folder', folderId: 'y' })).toBe('y x<y');
  expect(resolve({ type: 'folder', folderId: 'gone' })).toMatchObject({
    code: 'MAIL_EXPORT_INVALID_PARAMS',
  });
});
