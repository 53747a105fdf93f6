/*
 * Entry point of the import process: connects the parent's start and cancel messages to a task
 * runner.
 */
import { listenToParent } from './childProcess.ts';
import { createPSTTaskRunner } from './import/createPSTTaskRunner.ts';
import type { PstImportInput } from './import/runPstImportFlow.ts';

const { startTask, cancelTask } = createPSTTaskRunner();

listenToParent<PstImportInput>({
  start: (input) => startTask(input.accountId, input),
  cancel: cancelTask,
});
