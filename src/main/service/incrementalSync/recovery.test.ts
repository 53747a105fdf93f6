/*
 * Kills a synchronisation, damages the database files or stops them from growing, and checks that
 * mail stays readable and the caches recover. The tests start from a synced test account and
 * mostly compare what its client returns with what `account.remote` reads. Damage to a file is
 * done while the client is stopped, whereas the full disk is simulated on the client's open
 * connection.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { open, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import BetterSqlite3 from 'better-sqlite3';
import { listMail, startSyncedAccount, unwrap } from 'corvane-testing/node';
import { expect, it, vi } from 'vitest';
import { openConnection } from '../storage/database/createDatabaseInstance.ts';
import { readFolder, readMailbox } from './testing/mailboxState.ts';

it('has a consistent cache after being killed in the middle of a synchronisation', async () => {
  await using account = await startSyncedAccount({ mails: 2000 });
  // The child works on the same user folder, so this client has to let go of it first.
  await account.stopClient();
  const { url, certificateFile } = account.service;
  const options = { service: { url, certificateFile }, userRootPath: account.userRootPath };
  const script = join(import.meta.dirname, 'testing/fillUntilKilled.ts');
  const child = spawn(process.execPath, [script, JSON.stringify(options)], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let pages = 0;
  child.stdout.on('data', (dots: Buffer) => {
    // A chunk may hold several dots, so bytes are counted instead of events.
    pages += dots.length;
    if (pages >= 5) child.kill('SIGKILL');
  });
  // Shows that the child really was killed; finishing early or crashing would give an exit code.
  expect(await once(child, 'exit')).toEqual([null, 'SIGKILL']);

  const expected = await readFolder(account.remote, '2');
  await account.restartClient();
  // The limit is above the 2000 mails of the account, so `hasMore` below must come from the cache
  // being incomplete, not from the window.
  const query = { where: { folderId: '2' }, pagination: { offset: 0, limit: 5000 } };
  const { data, hasMore } = unwrap(account.instance.mailClient.mails.readWindowData(query));
  expect(hasMore).toBe(true);
  expect(data.length).toBeGreaterThan(250);
  // The cached mails must be the newest part of the folder as the service lists it, without gaps.
  // Both sides are sorted by id, so the order within that part is not compared.
  expect(data.map(({ itemId }) => itemId).sort()).toEqual(
    expected
      .slice(0, data.length)
      .map((line) => JSON.parse(line)[1])
      .sort(),
  );
  // Reading through the client must complete the folder despite the partial cache.
  expect(await readFolder(account.client, '2')).toEqual(expected);
});

it.each(['navigationDbPath', 'mailDbPath'] as const)(
  'rebuilds the caches without a new sign-in when %s is not a database',
  async (file) => {
    await using account = await startSyncedAccount();
    await account.stopClient();
    // Replaces the whole file with 7500 bytes of text, so not even the database header is left.
    await writeFile(account.paths[file], 'not a database '.repeat(500));
    await account.restartClient();
    expect(await readMailbox(account.client)).toEqual(await readMailbox(account.remote));
  },
);

it('lists from the service once mail.db turns out corrupt, and rebuilds it at the next start', async () => {
  await using account = await startSyncedAccount();
  await account.stopClient();
  const { mailDbPath } = account.paths;
  const database = openConnection(mailDbPath);
  // Looks up where the table begins, so that the damage hits this table while the file still
  // opens.
  const rootPage = database
    .prepare("SELECT rootpage FROM sqlite_schema WHERE name = 'StorageMail'")
    .pluck()
    .get();
  database.close();
  await using file = await open(mailDbPath, 'r+');
  // SQLite numbers pages from 1, so with pages of 4096 bytes page 5 starts at 16384. The header
  // and the schema on page 1 stay intact.
  await file.write(Buffer.alloc(4096, 0xff), 0, 4096, (Number(rootPage) - 1) * 4096);

  await account.restartClient();
  const list = () => listMail(account.client, { folderId: '2' });
  const fromService = await list();
  expect(fromService.mailSearchResultMeta).toEqual({ source: 'server' });
  const mailId = fromService.dataList[0]?.mailId ?? '';
  // Opening a mail has to work without the table too.
  expect(unwrap(await account.client.request('MailLoadMail', { mailId })).data?.body).toBeTruthy();

  // The corruption was noticed during the previous run; this start must replace the file and list
  // from the cache again.
  await account.restartClient();
  expect((await list()).mailSearchResultMeta).toEqual({ source: 'cache' });
  await expect(stat(`${mailDbPath}-corrupt`)).rejects.toThrow();
});

it('goes on reading online while the disk is full, and resumes caching afterwards', async () => {
  // The spy still calls the real method, but records the connections it was called on. It must be
  // in place before the account opens its databases.
  const exec = vi.spyOn(BetterSqlite3.prototype, 'exec');
  await using account = await startSyncedAccount();
  await account.instance.localMailSearch.whenIndexed();
  const connection = (exec.mock.contexts as BetterSqlite3.Database[]).find(
    ({ name }) => name === account.paths.mailDbPath,
  );
  exec.mockRestore();
  // The limit applies per connection, hence the search for the client's own. SQLite does not set
  // it below the current size, so 1 stops the file from growing, and `VACUUM` first removes free
  // pages that could still take new rows.
  connection?.exec('VACUUM; PRAGMA max_page_count = 1');

  const { email, client, service, instance } = account;
  const onNewMail = vi.fn();
  account.runtime.events.on('newMail', onNewMail);
  // These 25000 characters need several new pages, so the mail cannot slip into space left in
  // existing ones.
  const subject = 'Long '.repeat(5000);
  const mailId = service.control.receiveMail({
    email,
    subject,
    body: subject,
    from: { email: 'a@b.example' },
  });
  // The pages learn of the new mail without having requested the list again.
  const readNews = () =>
    account
      .eventsOf('MailIncrementUpdate')
      .flatMap(({ newStableIds }) => newStableIds?.['2'] ?? []);
  await expect.poll(readNews).toHaveLength(1);
  await instance.sync.catchUp();
  expect(await listMail(client, { folderId: '2' }, { length: 1 })).toMatchObject({
    dataList: [{ mailId }],
    mailSearchResultMeta: { source: 'server' },
  });
  expect(unwrap(await client.request('MailLoadMail', { mailId })).data?.body).toBe(subject);

  const page = { query: '{"folderId":"2"}', offset: 0, length: 2 };
  const { dataList } = unwrap(await account.remote.request('MailQuerySessionList', page));
  // One row without a sender must not cost the others: the first is expected with an empty
  // address, the second as usual.
  const rows = dataList.map((row, index) => (index === 0 ? { ...row, from: [] } : row));
  const failure = { body: { status: 0, dataList: rows } };
  service.control.failNext({ request: 'MailQuerySessionList', failure });
  const conversations = unwrap(await client.request('MailQuerySessionList', page)).dataList;
  expect(conversations).toMatchObject([{ from: [{ email: '' }] }, { id: dataList[1]?.id }]);

  // Lets the same connection grow again, so caching has to resume without a restart.
  connection?.exec('PRAGMA max_page_count = 1000000');
  await expect
    .poll(() => listMail(client, { folderId: '2' }, { length: 1 }))
    .toMatchObject({ dataList: [{ mailId }], mailSearchResultMeta: { source: 'cache' } });
  // The mail was announced while it could not be stored; storing it later must not announce it
  // again.
  expect(onNewMail).toHaveBeenCalledTimes(1);
  expect(readNews()).toHaveLength(1);
});
