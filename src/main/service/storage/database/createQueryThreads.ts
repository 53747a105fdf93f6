import { once } from 'node:events';
import type { Worker } from 'node:worker_threads';
import { createCountDown } from 'corvane-utils';
import { startDatabaseThread } from './startDatabaseThread.ts';

/** Starting a thread takes longer than most queries. */
const idleTimeoutMs = 60_000;

const workerSource = `
  const { parentPort } = process.getBuiltinModule('node:worker_threads');
  parentPort.on('message', ({ sql, parameters, isNumeric, convert }) => {
    const statement = database.prepare(sql);
    if (!isNumeric) {
      const found = statement.all(...parameters);
      const rows = convert ? found.map(eval('(' + convert + ')')) : found;
      const blobs = rows.flatMap((row) => Object.values(row).filter(ArrayBuffer.isView));
      return parentPort.postMessage(rows, blobs.map(({ buffer }) => buffer));
    }
    const numbers = Float64Array.from(statement.pluck().all(...parameters));
    parentPort.postMessage(numbers, [numbers.buffer]);
  });
`;

type Parameters = readonly (string | number | bigint)[];

export type QueryThreads = ReturnType<typeof createQueryThreads>;

/**
 * Runs queries that may take long on threads of their own, each with its own connection. Among them
 * are searches for the beginning of a word: SQLite gathers all matches of all such words before it
 * returns the first, which takes seconds for one or two letters in a large mailbox.
 */
export function createQueryThreads(path: string) {
  let isDisposed = false;
  let runningCount = 0;
  let idle: Worker | undefined;
  const idleTimer = createCountDown();

  function endIdle(): void {
    idleTimer.stop();
    void idle?.terminate();
    idle = undefined;
  }

  async function run(query: {
    sql: string;
    parameters: Parameters;
    isNumeric?: true;
    convert?: string | undefined;
  }) {
    idleTimer.stop();
    const worker = idle ?? startDatabaseThread(path, { readonly: true }, workerSource);
    idle = undefined;
    worker.postMessage(query);
    runningCount++;
    const [result] = await once(worker, 'message').finally(() => runningCount--);
    endIdle();
    idle = worker;
    if (isDisposed) endIdle();
    else idleTimer.start(idleTimeoutMs, endIdle);
    return result;
  }

  /** A process waits for its threads, and SQLite can't be interrupted: nobody needs the result. */
  function endProcessAtOnce(): void {
    if (runningCount > 0) process.kill(process.pid, 'SIGKILL');
  }

  return {
    /**
     * Rejects if the query fails. `convert` runs in the thread, as text: it may use nothing from
     * outside its own body. It spares the main thread what it leaves out.
     */
    all: <Row>(sql: string, parameters: Parameters, convert?: (row: Row) => Row): Promise<Row[]> =>
      run({ sql, parameters, convert: convert?.toString() }),
    /** For a query with one column. Many thousands of rows would take long to hand over. */
    allNumbers: (sql: string, parameters: Parameters): Promise<Float64Array> =>
      run({ sql, parameters, isNumeric: true }),
    /** A query that is running still returns its result, unless the process ends first. */
    dispose(): void {
      isDisposed = true;
      endIdle();
      // Added last, so that all other listeners have run.
      if (runningCount > 0) process.once('exit', endProcessAtOnce);
    },
  };
}
