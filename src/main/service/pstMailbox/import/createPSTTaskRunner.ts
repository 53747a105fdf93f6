/*
 * Runs the import flow inside the child process and reports to the parent through messages. Log
 * and progress messages go out while the flow works, then a single result follows and the channel
 * is closed.
 */
import { serializeResult } from 'corvane-err-utils';
import { disconnectFromParent, sendToParent } from '../childProcess.ts';
import { createPSTImportMonitor } from './createPSTImportMonitor.ts';
import type { ImportMessage } from './processSelection.ts';
import { type PstImportInput, runPstImportFlow } from './runPstImportFlow.ts';

const send: (message: ImportMessage) => Promise<void> = sendToParent;

/** Runs the one import of a child process, and then ends the process. */
export function createPSTTaskRunner() {
  const controller = new AbortController();
  return {
    async startTask(accountId: string, input: PstImportInput): Promise<void> {
      const result = await runPstImportFlow({
        ...input,
        accountId,
        signal: controller.signal,
        // Not awaited, so a slow parent doesn't hold up the import.
        onProgress: (data) => void send({ type: 'progress', data }),
        monitor: createPSTImportMonitor({ log: (data) => void send({ type: 'log', data }) }),
      });
      // Awaited, because the next line disconnects and the result must be sent before that.
      await send({ type: 'result', data: serializeResult(result) });
      disconnectFromParent();
    },
    cancelTask: () => controller.abort(),
  };
}
