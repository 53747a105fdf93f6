/*
 * Makes a data folder read-only, restores it and writes to it, all in a child Node process. The
 * separate process allows it to run as an ordinary user even when the tests run as root, whom file
 * modes do not stop.
 */
import { execFile } from 'node:child_process';
import { mkdir, mkdtempDisposable, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';

const program = `
  const [root, userData, database] = process.argv.slice(1);
  const { restoreWriteAccess } = await import(userData);
  const { openConnection } = await import(database);
  const { chmodSync, writeFileSync } = await import('node:fs');
  const account = root + '/accounts/one';
  chmodSync(account, 0o500);
  openConnection(account + '/mail.db').exec('PRAGMA journal_mode = WAL; CREATE TABLE t (x)').close();
  for (const path of [account, root]) chmodSync(path, 0o500);
  await restoreWriteAccess(root);
  for (const path of [account, root]) writeFileSync(path + '/stored', '');
`;

it('makes a read-only data folder usable again', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'read-only-'));
  const account = join(folder.path, 'accounts/one');
  await mkdir(account, { recursive: true });
  // The file is read-only too, so the program's final write to it succeeds only if the change
  // reaches below the root folder.
  await writeFile(join(account, 'stored'), '', { mode: 0o400 });
  const modules = ['restoreWriteAccess.ts', '../storage/database/createDatabaseInstance.ts'];
  const paths = [folder.path, ...modules.map((name) => join(import.meta.dirname, name))];
  const command = [process.execPath, '--input-type=module', '-e', program, ...paths];
  // Root may write everywhere.
  if (process.getuid?.() === 0) command.unshift('unshare', '--map-user=1000', '--map-group=1000');
  const [file = '', ...options] = command;
  // An exception in the program rejects this promise, and the empty stderr also rules out a logged
  // warning there.
  expect(await promisify(execFile)(file, options)).toEqual({ stdout: '', stderr: '' });
});
