import { once } from 'node:events';
import { createRequire } from 'node:module';
import { Worker } from 'node:worker_threads';
import { createCountDown } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import { type DocumentRange, findMatchesSql } from './SearchIndex.ts';

const logger = getLogger('main.service.localMailSearch');

/** Starting a thread takes longer than most searches. */
const idleTimeoutMs = 60_000;

const workerSource = `
  const { parentPort, workerData } = process.getBuiltinModule('node:worker_threads');
  const { driverPath, path, sql } = workerData;
  const Database = process.getBuiltinModule('node:module').createRequire(driverPath)(driverPath);
  const database = new Database(path, { readonly: true, fileMustExist: true });
  const find = database.prepare(sql).pluck();
  parentPort.on('message', ({ expression, fromId, endId, limit }) => {
    const documentIds = find.all(expression, BigInt(fromId), BigInt(endId), limit);
    const packed = Float64Array.from(documentIds);
    parentPort.postMessage(packed, [packed.buffer]);
  });
`;

/**
 * Searches the index on threads of its own. SQLite gathers all words with the same beginning before
 * it returns the first match, which takes seconds for one or two letters in a large mailbox.
 */
export function createMatchFinder(path: string, lifecycleSignal: AbortSignal) {
  let idle: Worker | undefined;
  const idleTimer = createCountDown();

  function endIdle(): void {
    idleTimer.stop();
    void idle?.terminate();
    idle = undefined;
  }
  lifecycleSignal.addEventListener('abort', endIdle, { once: true });

  function startWorker(): Worker {
    const driverPath = createRequire(import.meta.url).resolve('better-sqlite3');
    const workerData = { driverPath, path, sql: findMatchesSql };
    const worker = new Worker(workerSource, { eval: true, execArgv: [], workerData });
    return worker.on('error', (error) => logger.warn('a search thread failed', error));
  }

  function takeWorker(): Worker {
    idleTimer.stop();
    const worker = idle ?? startWorker();
    idle = undefined;
    return worker;
  }

  function releaseWorker(worker: Worker): void {
    endIdle();
    idle = worker;
    if (lifecycleSignal.aborted) endIdle();
    else idleTimer.start(idleTimeoutMs, endIdle);
  }

  /** Resolves to document ids in ascending order, or to nothing if the thread failed. */
  return async (expression: string, range: DocumentRange): Promise<Float64Array | undefined> => {
    try {
      const worker = takeWorker();
      worker.postMessage({ expression, ...range });
      const [documentIds] = await once(worker, 'message');
      releaseWorker(worker);
      return documentIds;
    } catch {
      // The failure is logged above.
      return undefined;
    }
  };
}
