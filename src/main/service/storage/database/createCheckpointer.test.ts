/*
 * Runs a checkpointer against a real database file and reads its progress from file sizes. Each
 * round writes 20 MB to the log, then checks that a worker moved it into the database, first on
 * request, then while stopping.
 */
import { statSync } from 'node:fs';
import { mkdtempDisposable } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createCheckpointer } from './createCheckpointer.ts';
import { openConnection } from './createDatabaseInstance.ts';

const megabyte = 1024 * 1024;

it('takes checkpoints out of commits, and keeps the log from growing', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'checkpoint-'));
  const path = join(folder.path, 'cache.db');
  const megabytesOf = (file: string) => Math.round(statSync(file).size / megabyte);
  const connection = openConnection(path);
  connection.exec('PRAGMA journal_mode = WAL; CREATE TABLE blobs (content)');
  // A write fills about 5,120 pages of 4 KB: above the 4,000 that make a checkpoint due, below the
  // 8,000 at which SQLite would run its own inside the commit.
  const { checkpointIfDue, stop } = createCheckpointer(connection, 4000);
  const write = () => connection.exec(`INSERT INTO blobs VALUES (zeroblob(${20 * megabyte}))`);

  write();
  expect(megabytesOf(path)).toBe(0);
  await checkpointIfDue();
  expect(megabytesOf(path)).toBe(20);
  // The log has started over, so that no commit has to wait for that.
  expect(connection.pragma('wal_checkpoint(NOOP)')).toMatchObject([{ log: 1 }]);

  write();
  expect(megabytesOf(`${path}-wal`)).toBe(20);
  // Not awaited, so that stop finds this checkpoint still running and has to wait for it.
  void checkpointIfDue();
  await stop();
  expect(megabytesOf(path)).toBe(40);

  // Closing the database would copy the rest on the event loop.
  write();
  await stop();
  expect(megabytesOf(path)).toBe(60);
  expect(connection.pragma('quick_check', { simple: true })).toBe('ok');
  connection.close();
});
