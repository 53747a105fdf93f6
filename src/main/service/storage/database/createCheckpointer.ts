import { once } from 'node:events';
import type BetterSqlite3 from 'better-sqlite3';
import { getLogger } from '../../../monitor/logger.ts';
import { startDatabaseThread } from './startDatabaseThread.ts';

const logger = getLogger('main.service.database');

/**
 * In pages of 4 KB. The worker takes 10 MB of memory for some ten seconds, and a long log holds many
 * versions of the same pages, of which only the last is copied. Recovering 100 MB after a crash takes
 * a tenth of a second.
 */
const checkpointThreshold = 25_000;
/** What closing the database may copy on the event loop. */
const closingThreshold = 4000;
const retryDelayMs = 30_000;

const workerSource = `
  try {
    database.exec('PRAGMA synchronous = NORMAL');
    const [{ log, checkpointed }] = database.pragma('wal_checkpoint(PASSIVE)');
    // The first write after a checkpoint starts the log over, and waits for the disk once more.
    if (log === checkpointed) database.exec('PRAGMA user_version = 0');
  } catch (exception) {
    // Somebody else is writing, and so starts the log over.
    if (!exception.code?.startsWith('SQLITE_BUSY')) throw exception;
  } finally {
    database.close();
  }
`;

/**
 * Copies the write-ahead log into the database on a worker thread. A checkpoint waits for the disk
 * several times, and SQLite would do that inside a commit, holding the event loop for as long.
 */
export function createCheckpointer(
  connection: BetterSqlite3.Database,
  threshold = checkpointThreshold,
) {
  // Should the worker fail, or nobody call for it, SQLite does it by itself after all.
  connection.pragma(`wal_autocheckpoint = ${2 * threshold}`);
  const logSize = connection.prepare<[], { log: number; checkpointed: number }>(
    'PRAGMA wal_checkpoint(NOOP)',
  );
  let running: Promise<void> | undefined;
  let retryAt = 0;

  async function checkpoint(minimum: number): Promise<void> {
    try {
      const { log = 0, checkpointed = 0 } = logSize.get() ?? {};
      // The log starts over only once all of it is copied, so a long one is finished off.
      if (log < minimum || checkpointed === log) return;
      await once(startDatabaseThread(connection.name, { timeout: 0 }, workerSource), 'exit');
    } catch (exception) {
      logger.warn('checkpointing the write-ahead log failed', exception);
      retryAt = performance.now() + retryDelayMs;
    }
  }

  return {
    /** `minimum` is in pages of the log. */
    async checkpointIfDue(minimum = threshold): Promise<void> {
      if (!connection.open || performance.now() < retryAt) return;
      running ??= checkpoint(minimum).finally(() => {
        running = undefined;
      });
      await running;
    },
    /** Call this before closing the database. No further checkpoint starts. */
    async stop(): Promise<void> {
      retryAt = Infinity;
      await running;
      await checkpoint(closingThreshold);
    },
  };
}
