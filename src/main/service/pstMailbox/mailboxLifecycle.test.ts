/*
 * Exercises the life of a mailbox from import through indexing to removal, with generated PST
 * files and real child processes. Each test starts the service on a root directory, acts through
 * the page or the client, and waits for statuses, because imports and indexing go on after the
 * call that started them. Tests about restarts stop the first service and start a second one on
 * the same root. The checks look at the listed mailboxes, the error codes and what is left on
 * disk.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { unwrap } from 'corvane-testing/node';
import { memorySource, patchPstData, writeTestPst } from 'pst-file-writer/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { openConnection } from '../storage/database/createDatabaseInstance.ts';
import { onChildProcess, startPstMailboxes } from './testing/startPstMailboxes.ts';

/**
 * The subjects run from "Report number0" upwards and share the word "Report", so a search for it
 * can count the indexed mails.
 */
const numbered = (count: number) =>
  Array.from({ length: count }, (_, n) => ({ subject: `Report number${n}` }));
/**
 * Test files such as "file.pst" lie in the same root; the prefix leaves them out.
 */
const mailboxDirectories = (root: string) =>
  readdirSync(root).filter((name) => name.startsWith('pst-'));

it('imports and indexes in child processes, and announces each step', async () => {
  const { page, importMailbox, list, trackedWork } = await startPstMailboxes();
  const seen: unknown[] = [];
  page.on('pstMailboxStatusChanged', (_event, { status, name }) => seen.push([status, name]));
  page.on('pstMailboxImportProgress', (_event, { progress }) => seen.push(progress));
  const scripts: string[] = [];
  // Records each child's script in the order of starting, which shows that indexing follows the
  // import.
  onChildProcess((_child, script) => scripts.push(script));

  const id = await importMailbox({ Inbox: numbered(100), Sent: numbered(50) });

  // 150 mails in two folders give progress at 100 and at the end, so the count runs across
  // folders. Only the last status carries a name.
  await expect
    .poll(() => seen)
    .toEqual([
      ['importing', undefined],
      { processed: 100, total: 150 },
      { processed: 150, total: 150 },
      ['indexing', undefined],
      ['imported', 'Archive'],
    ]);
  expect(scripts.join()).toMatch(/pstImportInChildProcess.*pstSearchIndexerInChildProcess/);
  // Quitting asks about the import only: the next start continues the index.
  expect(trackedWork).toHaveLength(1);
  // The spaces around the new name must survive, so the name is expected back exactly as it was
  // given.
  await page.updateMailboxDisplayName({ accountId: id, name: ' 2019 ' });
  expect(await list()).toEqual([{ id, name: ' 2019 ', status: 'imported' }]);
});

it('imports in the main process when the environment says so', async () => {
  vi.stubEnv('PST_IMPORT_IN_MAIN', '1');
  // The environment belongs to the whole test process, so it has to be restored for the tests that
  // follow.
  onTestFinished(() => void vi.unstubAllEnvs());
  const { importMailbox } = await startPstMailboxes();
  const scripts: string[] = [];
  onChildProcess((_child, script) => scripts.push(script));
  await importMailbox({ Inbox: numbered(1) });
  // The list must match in full: a child process for the import would add a second entry.
  expect(scripts).toEqual([expect.stringContaining('pstSearchIndexerInChildProcess')]);
});

it('gives simultaneous imports of one name a directory each, always inside the root', async () => {
  const { root, startImport, waitForStatus, page } = await startPstMailboxes();
  const path = await writeTestPst(join(root, 'file.pst'), { Inbox: numbered(1) });
  // Both imports are started before either is awaited, so they compete for the same directory
  // name. The slash and the dots of "../x" must not lead out of the root.
  const [first = '', second = ''] = await Promise.all([1, 2].map(() => startImport(path, '../x')));
  await Promise.all([first, second].map((id) => waitForStatus(id, 'imported')));
  expect(mailboxDirectories(root)).toEqual(['pst-_x', 'pst-_x(1)']);

  // Removing one of the two must not touch the other's directory or its status, although both were
  // given the same name.
  await page.removeMailbox({ accountId: first });
  expect(mailboxDirectories(root)).toHaveLength(1);
  await waitForStatus(second, 'imported');
});

it.each(['cancelImportMailboxFromPST', 'removeMailbox'] as const)(
  'leaves nothing behind after %s during an import',
  async (method) => {
    const { root, startImport, page, list } = await startPstMailboxes();
    // The import is not awaited to its end, and 500 mails give it enough work to be interrupted in
    // the middle.
    const accountId = await startImport({ Inbox: numbered(500) });
    // The page receives a plain object, so isErr is a field here and not a method as on the
    // client's results.
    expect((await page[method]({ accountId })).isErr).toBe(false);
    expect(await list()).toEqual([]);
    expect(mailboxDirectories(root)).toEqual([]);
  },
);

it('keeps a finished mailbox when a cancellation comes too late', async () => {
  const { importMailbox, page, list } = await startPstMailboxes();
  // importMailbox resolves when the import is over, so the cancellation finds nothing left to
  // cancel and must not delete the mailbox.
  await page.cancelImportMailboxFromPST({ accountId: await importMailbox({ Inbox: [] }) });
  expect(await list()).toHaveLength(1);
});

// The rows stand for accounts whose directory must not be deleted: one is of another type, and the
// last has a path that begins like a mailbox directory but resolves to "pst-other".
it.each([
  { type: 'corvane', relativeDataPath: 'pst-other' },
  { type: 'pst', relativeDataPath: '' },
  { type: 'pst', relativeDataPath: 'pst-x/../pst-other' },
] as const)('refuses to remove the row %o', async (row) => {
  const { root, stores, page } = await startPstMailboxes();
  mkdirSync(join(root, 'pst-other'));
  const id = unwrap(await stores.accountRepository.add({ ...row, name: '', connectionConfig: '' }));
  const removed = await page.removeMailbox({ accountId: String(id) });
  expect(removed.value).toEqual({ code: 'ACCOUNT_NOT_FOUND', reason: 'Account not found' });
  // The error alone would not prove that nothing was deleted, so the directory itself is checked.
  expect(existsSync(join(root, 'pst-other'))).toBe(true);
});

it('reports a missing file at once, and one that is no PST file in the list', async () => {
  const { root, page, startImport, waitForStatus } = await startPstMailboxes();
  const filePath = join(root, 'notes.pst');
  // A missing file is refused in the answer to the call, whereas a file with the wrong content
  // gets an account first and fails afterwards.
  expect((await page.importMailboxFromPST({ filePath })).value).toMatchObject({
    code: 'PST_CREATE_ACCOUNT_FILE_NOT_EXIST',
  });
  writeFileSync(filePath, 'Shopping list');
  const entry = await waitForStatus(await startImport(filePath), 'failed');
  expect(entry?.errorCode).toBe('PARSE_PST_NOT_A_PST_FILE');
});

it('says how many mails are damaged in the file', async () => {
  const { root, startImport, waitForStatus } = await startPstMailboxes();
  const needle = `needle${'.'.repeat(9000)}`;
  const path = await writeTestPst(join(root, 'old.pst'), { A: [{}, { textBody: needle }] });
  // The text is stored as UTF-16, so the search pattern has to be encoded the same way to be found
  // in the file.
  patchPstData(path, Buffer.from('needle', 'utf16le'), Buffer.from('x'), { isDamage: true });
  const entry = await waitForStatus(await startImport(path), 'imported');
  // One of the two mails is damaged; the import still ends as "imported" and only counts it.
  expect(entry?.damagedMailCount).toBe(1);
});

// One case ends the process from outside, so it can't report anything itself; the other lets it
// live but makes its database writes fail, so the SQLite code must reach the list.
it.each([
  ['is killed', (pid: number) => process.kill(pid, 'SIGKILL'), /^PST_CHILD_PROCESS_FAILED/],
  [
    'can write no more than 1 MB',
    (pid: number) => execFileSync('prlimit', [`--pid=${pid}`, '--fsize=1000000']),
    /:SQLITE_(FULL|IOERR)/,
  ],
])('marks the import as failed when its process %s', async (_, disturb, errorCode) => {
  const { root, startImport, waitForStatus, client } = await startPstMailboxes();
  // The pid is undefined if the process could not be started.
  onChildProcess(({ pid }) => pid && disturb(pid));
  // Random bytes hardly compress, so the 3,000,000 bytes exceed the limit of 1,000,000 in any
  // case.
  const source = memorySource(randomBytes(3_000_000));
  const accountId = await startImport({
    Inbox: [...numbered(150), { attachments: [{ kind: 'ordinary', source }] }],
  });
  expect((await waitForStatus(accountId, 'failed'))?.errorCode).toMatch(errorCode);
  expect((await client.request('PSTMailboxGetMailFolderList', { accountId })).isErr()).toBe(true);
  // The mailbox directory itself stays, but no partial database may be left in it.
  expect(readdirSync(join(root, 'pst-Archive'))).toEqual([]);
});

it('clears up an import that the last run cut short, and tells the page', async () => {
  const before = await startPstMailboxes();
  const accountId = await before.importMailbox({ Inbox: numbered(3) });
  // Setting a finished mailbox back to "importing" leaves the state that a run ended in mid-import
  // would leave: data on disk and a status that no process is working on.
  await before.stores.accountRepository.updateStatus(Number(accountId), 'importing');
  await before.stop();

  const after = await startPstMailboxes(before.root);
  const entry = await after.waitForStatus(accountId, 'failed');
  expect(entry?.errorCode).toBe('PST_IMPORT_INTERRUPTED');
  // Polled, because the page may be told later than the status changes.
  await expect.poll(() => after.interrupted).toEqual(['Archive']);
  expect(readdirSync(join(before.root, 'pst-Archive'))).toEqual([]);
});

it('stays readable when the indexer is killed, and continues the index at the next start', async () => {
  const before = await startPstMailboxes();
  let shouldKill = true;
  // Only the indexer is killed; the import before it has to finish, or there would be no mails to
  // list.
  onChildProcess((child, script) => shouldKill && /Indexer/.test(script) && child.kill('SIGKILL'));
  const accountId = await before.startImport({ Inbox: numbered(45) });
  await before.waitForStatus(accountId, 'indexFailed');
  const listed = unwrap(await before.client.request('PSTMailboxQueryMailList', { accountId }));
  // A failed index affects searching only, so all mails can still be listed without a keyword.
  expect(listed.mailList).toHaveLength(45);
  await before.stop();
  // As if the first twenty mails had been indexed, in a way that shows if they are indexed again.
  openConnection(join(before.root, 'pst-Archive/mailbox.db'))
    .exec("INSERT INTO mail_fts (rowid, subject) VALUES (20, 'earlier')")
    .close();

  // Cleared before the restart, because the listener could otherwise kill the second indexer too.
  shouldKill = false;
  const { waitForStatus, client } = await startPstMailboxes(before.root);
  await waitForStatus(accountId, 'imported');
  const query = { accountId, keyword: 'report' };
  // Indexing continues after rowid 20, so 45 - 20 = 25 mails match. The entry made by hand holds
  // "earlier" and doesn't match; starting from the beginning would not give 25.
  expect(unwrap(await client.request('PSTMailboxQueryMailList', query)).mailList).toHaveLength(25);
});
