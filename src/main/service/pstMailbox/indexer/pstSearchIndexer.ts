/*
 * Runs the search index build of a mailbox in a child process and turns its outcome into status
 * reports. A start reports "indexing" first and, once the process has delivered its result, one of
 * "completed", "aborted" or "error". The task helper supplies the abort signal, which is both
 * handed to the process and read afterwards to tell a stopped run from a finished one.
 */
import {
  type BasicError,
  deserializeResult,
  type EitherResult,
  ok,
  type SerializedResult,
} from 'corvane-err-utils';
import { runChildProcess } from '../childProcess.ts';
import type { PstDatabasePaths } from '../repository/dataSource.ts';
import { createMailboxTasks } from '../utils/createMailboxTasks.ts';

export type IndexerMessage =
  { type: 'error'; data: SerializedResult<undefined> } | { type: 'done' };

/**
 * "aborted" has no counterpart among the child's messages: it is decided here, from the signal.
 */
export type IndexerStatus =
  { type: 'indexing' | 'completed' | 'aborted' } | { type: 'error'; error: BasicError };

function pstSearchIndexerProcess(
  paths: PstDatabasePaths,
  signal: AbortSignal,
): Promise<EitherResult<undefined>> {
  return runChildProcess({
    entry: 'pstSearchIndexerInChildProcess',
    data: paths,
    signal,
    // An error crosses the process boundary in serialized form and is turned back into a result
    // here, so callers handle it like a local failure.
    onMessage: (message: IndexerMessage) =>
      message.type === 'done' ? ok() : deserializeResult(message.data),
  });
}

/** Builds search indexes in child processes, one for each mailbox. */
export function createPstSearchIndexer(
  onStatus: (change: { accountId: string; status: IndexerStatus }) => void,
) {
  const { start, stop, stopAll } = createMailboxTasks();
  return {
    start(accountId: string, paths: PstDatabasePaths): void {
      const report = (status: IndexerStatus) => onStatus({ accountId, status });
      start(accountId, async (signal) => {
        report({ type: 'indexing' });
        const result = await pstSearchIndexerProcess(paths, signal);
        // A child that was asked to stop says "done" as well.
        if (signal.aborted) report({ type: 'aborted' });
        else report(result.isOk() ? { type: 'completed' } : { type: 'error', error: result.value });
      });
    },
    stop,
    stopAll,
  };
}
