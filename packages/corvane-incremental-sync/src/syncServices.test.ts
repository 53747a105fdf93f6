import { err, ok } from 'corvane-err-utils';
import { expect, it, vi } from 'vitest';
import {
  createFolderSyncServiceV2,
  createMailTagSyncServiceV2,
  type FolderSyncResponse,
  type ItemsSyncBlock,
  mergeDataToStorage,
  type TagItem,
} from './index.ts';

it.each<[FolderSyncResponse, object]>([
  [
    { folders: [], syncKey: 'k', syncType: 1 },
    { newSyncKey: 'k', processType: 'incrementalSync' },
  ],
  [{ folders: [], syncKey: 'k' }, { processType: 'fullSync' }],
  [{ syncKey: 'k' }, { reason: 'folders is undefined.' }],
  [{ folders: [], syncKey: '' }, { reason: 'syncKey is empty.' }],
])('reads the folder response %j as %j, one call at a time', async (response, outcome) => {
  const service = createFolderSyncServiceV2({ fetchFolders: async () => ok(response) });
  const [first, overlapping] = await Promise.all([service.sync(''), service.sync('')]);
  expect(first.value).toMatchObject(outcome);
  expect(overlapping.value).toMatchObject({ code: 'SYNC_SERVICE_IS_SYNCING' });
  expect(service.isSyncing()).toBe(false);
});

function syncTags(responses: Record<string, ItemsSyncBlock<TagItem>[]>) {
  return createMailTagSyncServiceV2({
    fetchTags: async (key) => ok({ folders: responses[key] }),
  }).sync('a');
}
const page = (syncKey: string, flags = {}) => ({
  folderType: 20,
  syncKey,
  items: [{ id: syncKey, action: 1 }],
  ...flags,
});

it('joins tag pages, and one forced page makes the whole a full sync', async () => {
  const outcome = await syncTags({
    a: [page('b', { more: true })],
    b: [page('c', { more: true, forceFullSync: true })],
    c: [page('d')],
  });
  expect(outcome.value).toMatchObject({
    newSyncKey: 'd',
    processType: 'fullSync',
    tags: [{ id: 'b' }, { id: 'c' }, { id: 'd' }],
  });
});

it.each([
  [[page('c'), page('c')], 'tags folders is empty or length !== 1.'],
  [[page('')], 'syncKey is empty.'],
  [[page('c', { folderType: 2 })], 'folderType is unexpected.'],
  [[page('b', { more: true })], 'Sync key of the tags did not advance.'],
])('returns no tags when a later page is %j', async (blocks, reason) => {
  expect((await syncTags({ a: [page('b', { more: true })], b: blocks })).value).toMatchObject({
    reason,
  });
});

it('merges past unknown actions and failures, and reports the first failure', () => {
  using _warn = vi.spyOn(console, 'warn').mockReturnValue();
  const applied: string[] = [];
  const apply = (data: string) =>
    data.startsWith('bad') ? err({ code: data, reason: '' }) : ok(applied.push(data));
  const items = [
    [2, 'a'],
    [7, 'unknown'],
    [1, 'bad1'],
    [3, 'b'],
    [1, 'bad2'],
  ] as const;
  const merged = mergeDataToStorage(
    { add: apply, update: apply, delete: apply },
    items.map(([action, data]) => ({ action, data })),
  );
  expect(merged.value).toMatchObject({ code: 'STORAGE_OP_ERROR', cause: { code: 'bad1' } });
  expect(applied).toEqual(['a', 'b']);
});
