/*
 * Decides where an import runs and hides the choice from the caller, who gets the same result type
 * either way. Normally a child process does the work, and its messages are turned back into
 * progress calls, log lines and the final result.
 */
import { deserializeResult, type EitherResult, type SerializedResult } from 'corvane-err-utils';
import type { PstImportProgress } from '#common/bridge/pstMailbox.ts';
import { getLogger } from '../../../monitor/logger.ts';
import { runChildProcess } from '../childProcess.ts';
import type { PstImportArguments, PstImportOutcome } from './runPstImportFlow.ts';

export type ImportMessage =
  | { type: 'log'; data: string }
  | { type: 'progress'; data: PstImportProgress }
  | { type: 'result'; data: SerializedResult<PstImportOutcome> };

const logger = getLogger('main.service.pstMailbox');

/**
 * Functions can't be sent to another process, so onProgress and monitor are taken out of the
 * input. The passed monitor goes unused here, since the child creates its own.
 */
export function startChildProcessToRunPstImportFlow({
  onProgress,
  signal,
  monitor: _monitor,
  ...input
}: PstImportArguments): Promise<EitherResult<PstImportOutcome>> {
  return runChildProcess({
    entry: 'pstImportInChildProcess',
    data: input,
    signal,
    onMessage({ type, data }: ImportMessage) {
      // Only a result message returns a value. Progress and log messages return undefined.
      if (type === 'result') return deserializeResult(data);
      if (type === 'progress') onProgress?.(data);
      else logger.info(`[pstImport] accountId=${input.accountId} ${data}`);
      return undefined;
    },
  });
}

/** Imports in a child process. For debugging, `PST_IMPORT_IN_MAIN=1` keeps it in this one. */
export async function runPstImportWithProcessSelection(
  args: PstImportArguments,
): Promise<EitherResult<PstImportOutcome>> {
  if (process.env.PST_IMPORT_IN_MAIN !== '1') return startChildProcessToRunPstImportFlow(args);
  // Loaded on demand, so the main process doesn't load the import code when a child does the work.
  const { runPstImportFlow } = await import('./runPstImportFlow.ts');
  return runPstImportFlow(args);
}
