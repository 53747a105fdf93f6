/*
 * Tests the stored navigation data on real database files in temporary folders, and the batching
 * of moves with fake timers. The first two tests reopen a file with an older table and check what
 * `initializeDataDB` makes of it. The tag test also follows the changes through the processor and
 * the storage to the payload for the pages.
 */
import { mkdtempDisposable } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SyncKeyStorageKey } from 'corvane-incremental-sync';
import { unwrap } from 'corvane-testing/node';
import { expect, it, vi } from 'vitest';
import { openConnection } from '../storage/database/createDatabaseInstance.ts';
import { createMailTagDAO, initializeDataDB, updateSyncKey } from '../storage/dataDb/index.ts';
import { createMailTagDataProcessor } from './dataProcessors.ts';
import { mailItemFolderIdUpdateEventThrottleDispatcher } from './mailItemFolderIdUpdateEventThrottleDispatcher.ts';
import { converTagSyncDataToCoreSDKPushData } from './navigationPayloads.ts';
import { createIncrementalSyncMailTagStorageImpl } from './storageImplementations.ts';

it('upgrades an old tag table and applies changes strictly in order', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'data-db-'));
  const path = join(folder.path, 'data.db');
  // This table lacks `sortOrder`, `aiTagType` and `aiTagInitialized`, which the row expected below
  // contains.
  openConnection(path)
    .exec(
      'CREATE TABLE MailTag (id TEXT PRIMARY KEY, name, color, beebox, mailTotal, mailUnread, pop, ai)',
    )
    .close();
  const database = unwrap(initializeDataDB(path));
  const tagDAO = createMailTagDAO(database);
  const process = createMailTagDataProcessor(createIncrementalSyncMailTagStorageImpl(database));
  const apply = (...actionItems: Parameters<typeof process>[0]['actionItems']) =>
    unwrap(process({ processType: 'incrementalSync', actionItems }));

  apply(
    { action: 1, id: 'a', name: 'A', sortOrder: 's', aiTagType: 't', ai: true },
    { action: 1, id: 'b' },
  );
  // The two partial changes of a must add up, with the fields they omit kept from the first call.
  // The change of b must not bring it back after its deletion.
  const applied = apply(
    { action: 2, id: 'a', name: 'Renamed' },
    { action: 2, id: 'a', color: 'red' },
    { action: 2, id: 'b', name: 'Doomed' },
    { action: 3, id: 'b' },
  );

  const merged = { id: 'a', name: 'Renamed', color: 'red', sortOrder: 's', aiTagType: 't' };
  expect(unwrap(tagDAO.getAll())).toEqual([
    { ...merged, ai: 0, beebox: 0, pop: 0, aiTagInitialized: 0 },
  ]);
  // The last item for a carries just the colour, so the name in this payload shows that the stored
  // row was read.
  expect(converTagSyncDataToCoreSDKPushData(tagDAO, applied)).toMatchObject({
    updateTags: [merged],
    deleteTagIds: ['b'],
  });
  expect(unwrap(database.get('PRAGMA journal_mode'))).toEqual({ journal_mode: 'wal' });
  database.close();
});

it('fetches the folders again after adding totals to an old folder table', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'data-db-'));
  const path = join(folder.path, 'data.db');
  const old = unwrap(initializeDataDB(path));
  unwrap(old.exec('ALTER TABLE Folder DROP COLUMN total'));
  // With these keys both lists look up to date, so a folder table without totals would not be
  // filled by an incremental sync.
  for (const key of Object.values(SyncKeyStorageKey)) unwrap(updateSyncKey(old, key, '7'));
  old.close();

  const database = unwrap(initializeDataDB(path));
  // The query works only if the column is back. The folder key must be gone to force a full fetch,
  // while the tag key stays.
  expect(unwrap(database.all('SELECT total FROM Folder'))).toEqual([]);
  expect(unwrap(database.all('SELECT key FROM SyncKey'))).toEqual([
    { key: SyncKeyStorageKey.MailTagListSyncKeyStorageKey },
  ]);
  database.close();
});

it('batches moves by folder, and keeps moves that are fed during a delivery', () => {
  vi.useFakeTimers();
  // The first delivery feeds another move from inside the callback, which must open a second
  // batch.
  const onUpdate = vi.fn().mockImplementationOnce(() => feed({ itemId: 'late', folderId: '3' }));
  const { feed } = mailItemFolderIdUpdateEventThrottleDispatcher({ onUpdate, waitMs: 100 });
  feed({ itemId: 'gone' });
  feed({ itemId: 'a', folderId: '6' });
  feed({ itemId: 'b', folderId: '2' });
  feed({ itemId: 'a', folderId: '2' });
  // Covers two windows: the first batch goes out at 100 ms and the one fed during its delivery at
  // 200 ms.
  vi.advanceTimersByTime(200);
  vi.useRealTimers();
  // Mail a went to 6 and then to 2, so no group for 6 remains. The mail without a folder comes
  // last although it was fed first.
  expect(onUpdate.mock.calls).toEqual([
    [[{ folderId: '2', itemIds: ['a', 'b'] }, { itemIds: ['gone'] }]],
    [[{ folderId: '3', itemIds: ['late'] }]],
  ]);
});
