/*
 * Entry point of the indexing process: indexes one mailbox when the parent says so, sends back a
 * single outcome and disconnects.
 */
import { serializeResult } from 'corvane-err-utils';
import { disconnectFromParent, listenToParent, sendToParent } from './childProcess.ts';
import type { IndexerMessage } from './indexer/pstSearchIndexer.ts';
import { indexMailbox } from './indexer/runIndexingTask.ts';
import type { PstDatabasePaths } from './repository/dataSource.ts';

const controller = new AbortController();

async function handleStart(paths: PstDatabasePaths): Promise<void> {
  try {
    const indexed = await indexMailbox(paths, controller.signal);
    const message: IndexerMessage = indexed.isErr()
      ? { type: 'error', data: serializeResult<undefined>(indexed) }
      : { type: 'done' };
    // Awaited, so that the connection isn't closed before the message is out.
    await sendToParent(message);
  } finally {
    disconnectFromParent();
  }
}

// Cancelling only sets the signal; the indexing loop notices it between batches.
listenToParent({ start: handleStart, cancel: () => controller.abort() });
