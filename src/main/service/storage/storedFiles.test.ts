/*
 * Builds database files from stored SQL scripts, opens them through the storage code and checks
 * that their rows stay readable and their schema ends up as expected. Each test works in its own
 * temporary folder, which is removed when the test ends. Where schemas are compared, the reference
 * is read from a file that the storage code has not opened yet, so a change made on opening shows
 * up as a difference.
 */
import { mkdtempDisposable, readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { openAccountDatabase } from './accountList/openAccountDatabase.ts';
import { openConnection } from './database/createDatabaseInstance.ts';
import { createMailItemStorage } from './mailDb/createMailItemStorage.ts';
import { createManifestRepository, MailRepository } from './mailDb/index.ts';

/** Writes a database as version 0.1.0 left it, and after `change`. */
async function writeStored(name: 'account.db' | 'mail.db', path: string, change = '') {
  const connection = openConnection(path);
  connection.exec(await readFile(join(import.meta.dirname, `testing/${name}.sql`), 'utf8'));
  connection.exec(change).close();
}

/** Leaves out the search index, which changes with the way in which it splits words. */
function readSchema(path: string) {
  const connection = openConnection(path);
  // Sorted by name, since a table or index that is dropped and created again could otherwise move
  // to another place in the list.
  const schema = connection
    .prepare("SELECT name, sql FROM sqlite_schema WHERE name NOT LIKE '%SearchText%' ORDER BY name")
    .all();
  connection.close();
  return schema;
}

it('goes on with a stored account list', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'stored-'));
  const path = join(folder.path, 'account.db');
  await writeStored('account.db', path);
  const schema = readSchema(path);
  const { accountRepository, close } = unwrap(await openAccountDatabase(path));
  const clara = {
    id: 1,
    name: 'Clara',
    email: 'clara@northmere.example',
    type: 'corvane',
    status: 'initialized',
    connectionConfig: '',
    relativeDataPath: 'accounts/1',
    retainedOnly: false,
    createdAt: '2026-12-27 20:16:59',
  };
  // The capital C must still find the row, and the address comes back in lower case, as it is
  // stored.
  expect(unwrap(await accountRepository.findByEmail('Clara@northmere.example'))).toEqual(clara);
  // An undefined field leaves its column alone: the next check still finds the name Clara.
  unwrap(await accountRepository.update(1, { retainedOnly: true, name: undefined }));
  expect(unwrap(await accountRepository.findOneById(1))).toEqual({ ...clara, retainedOnly: true });
  // The id of a removed account is not used again.
  unwrap(await accountRepository.delete(2));
  const added = { name: '', connectionConfig: '', relativeDataPath: '' };
  expect(unwrap(await accountRepository.add(added))).toBe(3);
  expect(unwrap(await accountRepository.findPendingCleanups())).toEqual([
    { cleanupId: 1, accountEmail: 'x', relativeDataPath: 'accounts/0' },
  ]);
  await close();
  expect(readSchema(path)).toEqual(schema);
});

it('goes on with a stored mail cache', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'stored-'));
  const path = join(folder.path, 'mail.db');
  await writeStored('mail.db', path);
  const schema = readSchema(path);
  const storage = unwrap(createMailItemStorage(path));
  const repository = new MailRepository(storage.connection);
  const window = { offset: 0, limit: 5 };
  // Each filter has to find the same single mail. The array match also compares lengths, so a
  // second mail in the window would fail the test.
  for (const filter of [{}, { read: true }, { hasAttach: false }]) {
    expect(repository.queryMailWindow({ folderId: '2', ...filter }, window)).toMatchObject([
      { itemId: '1', subject: 'Harbour plan', read: 1 },
    ]);
  }
  expect(repository.getHistory('2')).toMatchObject({ hasMore: false, oldestItemId: '1' });
  expect(repository.getCachedFolderIds()).toEqual(['2']);
  expect(repository.getUnsentReadMarks(5)).toEqual([{ itemId: '1', read: 1 }]);
  expect(createManifestRepository(storage).find('r')).toMatchObject({ byteSize: 5 });
  await storage.close();
  expect(readSchema(path)).toEqual(schema);
});

it('aligns the tables of a mail cache with those of this version', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'stored-'));
  const path = join(folder.path, 'mail.db');
  // Covers a missing table, a missing index, a missing column, an index created anew under its old
  // name and an index that the reference lacks. As the schemas must be equal at the end, opening
  // has to remove StorageMailByFlag as well as add what is missing.
  const change = `
    DROP TABLE UnsentReadMark;
    DROP INDEX ResourceContentByHash;
    DROP INDEX StorageMailBySession;
    ALTER TABLE StorageMail DROP COLUMN html;
    CREATE INDEX StorageMailBySession ON StorageMail (sessionId, date);
    CREATE INDEX StorageMailByFlag ON StorageMail (flag)`;
  await writeStored('mail.db', path);
  const schema = readSchema(path);
  const changed = join(folder.path, 'changed.db');
  await writeStored('mail.db', changed, change);
  const storage = unwrap(createMailItemStorage(changed));
  expect(new MailRepository(storage.connection).findHead('1')).toMatchObject({ html: null });
  await storage.close();
  // Strips spaces only at the end of a text: `(c) "` becomes `(c)"`. Spaces before a quoted name
  // inside the SQL stay, because JSON puts a backslash before that quote, and line breaks stay
  // because JSON escapes them.
  const withoutSpaces = (entries: unknown[]) => JSON.stringify(entries).replaceAll(/\s+(?=")/g, '');
  expect(withoutSpaces(readSchema(changed))).toBe(withoutSpaces(schema));
});

it('indexes all mail again when the index splits words in an older way', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'stored-'));
  const path = join(folder.path, 'mail.db');
  const indexed = `
    DELETE FROM MailSearchQueue;
    INSERT INTO MailSearchDocument VALUES (5, '1');
    INSERT INTO MailSearchText (rowid, subject) VALUES (5, 'Harbour plan')`;
  await writeStored('mail.db', path, indexed);
  const open = async () => {
    const { connection, close } = unwrap(createMailItemStorage(path));
    const read = (sql: string) => connection.prepare(sql).pluck().all();
    const state = {
      queued: read('SELECT itemId FROM MailSearchQueue'),
      found: read("SELECT rowid FROM MailSearchText WHERE MailSearchText MATCH 'harbour'"),
    };
    // Stands in for the indexing itself. If the queue kept its entry, the second opening could not
    // show whether the mail had been queued once more.
    connection.exec('DELETE FROM MailSearchQueue');
    await close();
    return state;
  };
  // The first opening empties the index and queues mail 1. The second queues nothing, so the
  // rebuild happens once and not at every start; the word stays unfound because nothing here works
  // through the queue.
  expect(await open()).toEqual({ queued: ['1'], found: [] });
  expect(await open()).toEqual({ queued: [], found: [] });
});
