/*
 * Checks query threads from two sides. The first test overlaps a slow query, a quick one and a
 * write, then lets a query fail. The second needs a process of its own, because there the threads'
 * owner kills the process it runs in.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempDisposable } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { openConnection } from './createDatabaseInstance.ts';
import { createQueryThreads } from './createQueryThreads.ts';

it('runs queries side by side while the main connection writes, and goes on after a failure', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'queries-'));
  const path = join(folder.path, 'cache.db');
  const connection = openConnection(path);
  connection.exec('PRAGMA journal_mode = WAL; CREATE TABLE t (x); INSERT INTO t VALUES (1), (2)');
  const threads = createQueryThreads(path);
  const counting = 'WITH RECURSIVE c(x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM c WHERE x < ?)';

  // This takes the first thread, so the next query has to start another; on a shared one it would
  // wait and lose the race.
  const slow = threads.allNumbers(`${counting} SELECT count(*) FROM c`, [3_000_000]);
  const quick = threads.all('SELECT x FROM t WHERE x > ?', [1]);
  expect(await Promise.race([slow, quick])).toEqual([{ x: 2 }]);
  connection.exec('INSERT INTO t VALUES (3)');
  expect(await slow).toEqual(Float64Array.of(3_000_000));

  // The exception ends its thread, which was taken out of the idle place beforehand, so the next
  // query starts a fresh one.
  await expect(threads.all('SELECT y FROM t', [])).rejects.toThrow('no such column');
  expect(await threads.allNumbers('SELECT x FROM t', [])).toEqual(Float64Array.of(1, 2, 3));
  threads.dispose();
  connection.close();
});

it('lets the process end during a query', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'queries-'));
  const path = join(folder.path, 'cache.db');
  // The file has to exist first, since threads open it read-only and never create it.
  openConnection(path).exec('CREATE TABLE t (x)').close();
  // Awaiting a short query leaves a started thread idle, so the endless one is likely inside
  // SQLite when the timer fires.
  const program = `
    const { createQueryThreads } = await import('${join(import.meta.dirname, 'createQueryThreads.ts')}');
    const threads = createQueryThreads('${path}');
    const endless = 'WITH RECURSIVE c(x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM c) SELECT count(*) FROM c';
    await threads.all('SELECT 1', []);
    void threads.all(endless, []);
    setTimeout(() => {
      threads.dispose();
      process.exit();
    }, 300);
  `;
  const child = execFile(process.execPath, ['--input-type=module', '-e', program]);
  // An exit in the ordinary way would give a code of 0 and no signal.
  expect(await once(child, 'exit')).toEqual([null, 'SIGKILL']);
});
