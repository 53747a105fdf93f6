import { createRequire } from 'node:module';
import { Worker } from 'node:worker_threads';
import type BetterSqlite3 from 'better-sqlite3';

const opening = `
  const { driverPath, path, options } = process.getBuiltinModule('node:worker_threads').workerData;
  const Database = process.getBuiltinModule('node:module').createRequire(driverPath)(driverPath);
  const database = new Database(path, { ...options, fileMustExist: true });
`;

/** Runs `source` on a thread of its own, where `database` is a connection to an existing file. */
export function startDatabaseThread(
  path: string,
  options: BetterSqlite3.Options,
  source: string,
): Worker {
  const driverPath = createRequire(import.meta.url).resolve('better-sqlite3');
  const workerData = { driverPath, path, options };
  return new Worker(opening + source, { eval: true, execArgv: [], workerData });
}
