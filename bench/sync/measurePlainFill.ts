/*
 * Downloads the inbox page by page and stores the mails as JSON in a bare SQLite table, with none
 * of the client's logic. The item id that ends one page is the starting point of the next request,
 * so the requests can't overlap. The clock covers requests, parsing and inserts, but not the
 * set-up of the table.
 */
import { join } from 'node:path';
import { openConnection } from '../../src/main/service/storage/database/createDatabaseInstance.ts';

/** The floor for filling the cache: the same requests, and one plain insert per mail. Mails per second. */
export async function measurePlainFill(
  service: { url: string; accessToken: string },
  directory: string,
): Promise<number> {
  const database = openConnection(join(directory, 'plain.db'));
  // With these settings a commit doesn't wait for the disk to sync.
  database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
  database.exec(
    'DROP TABLE IF EXISTS mail; CREATE TABLE mail (itemId TEXT PRIMARY KEY, json TEXT)',
  );
  const insert = database.prepare('INSERT INTO mail VALUES (?, ?)');
  // One transaction per page. A repeated item id would break the primary key and end the run with
  // an error.
  const insertAll = database.transaction((items: { itemId: string }[]) => {
    for (const item of items) insert.run(item.itemId, JSON.stringify(item));
  });

  const startedAt = performance.now();
  let count = 0;
  // Ends when the service reports no more, or when a page is empty and so has no last item to go
  // on from.
  for (let oldestItemId: string | undefined = ''; oldestItemId !== undefined; ) {
    const data = JSON.stringify({ folders: [{ folderId: '2', oldestItemId, windowSize: 50 }] });
    const response = await fetch(`${service.url}/v1/items/sync?${new URLSearchParams({ data })}`, {
      headers: { authorization: `Bearer ${service.accessToken}` },
    });
    const body = (await response.json()) as {
      data: { folders: [{ items: { itemId: string }[]; more: boolean }] };
    };
    const [{ items, more }] = body.data.folders;
    insertAll(items);
    count += items.length;
    oldestItemId = more ? items.at(-1)?.itemId : undefined;
  }
  const seconds = (performance.now() - startedAt) / 1000;
  database.close();
  return count / seconds;
}
