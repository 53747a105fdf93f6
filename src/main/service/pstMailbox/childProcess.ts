import { fork } from 'node:child_process';
import { extname, join } from 'node:path';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';

export type ParentMessage<Start> = { type: 'start'; data: Start } | { type: 'cancel' };

/** A child notices a cancellation between two batches; one that is stuck in a batch is killed. */
const CANCEL_TIMEOUT_MS = 2000;
const STDERR_TAIL_LENGTH = 2000;

/** Runs one task in a child process. Resolves only once the process, and its files, are closed. */
export function runChildProcess<Message, Value>({
  entry,
  data,
  signal,
  onMessage,
}: {
  /** A script beside this file, in the sources as well as in the build. */
  entry: 'pstImportInChildProcess' | 'pstSearchIndexerInChildProcess';
  data: object;
  signal?: AbortSignal;
  /** Returns the outcome when the message is the last one. */
  onMessage(message: Message): EitherResult<Value> | undefined;
}): Promise<EitherResult<Value>> {
  return new Promise((resolve) => {
    const child = fork(join(import.meta.dirname, entry + extname(import.meta.filename)), {
      // By default, short-lived objects alone would take 100 MB more.
      execArgv: ['--max-semi-space-size=4'],
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    });
    let outcome: EitherResult<Value> | undefined;
    let stderr = '';
    let killTimer: NodeJS.Timeout | undefined;

    // A message can only fail to arrive at a child that has ended, which `close` reports.
    const send = (message: ParentMessage<object>) => child.send?.(message, () => undefined);

    function cancel() {
      send({ type: 'cancel' });
      killTimer = setTimeout(() => child.kill('SIGKILL'), CANCEL_TIMEOUT_MS);
    }

    function finish(how: string) {
      clearTimeout(killTimer);
      signal?.removeEventListener('abort', cancel);
      const reason = `${entry} ended without a result (${how}) ${stderr}`;
      resolve(outcome ?? err({ code: GlobalErrCode.PST_CHILD_PROCESS_FAILED, reason }));
    }

    child.stderr?.on('data', (chunk) => {
      stderr = (stderr + chunk).slice(-STDERR_TAIL_LENGTH);
    });
    child.on('message', (message) => {
      // Both ends of the channel are built from the same sources.
      outcome ??= onMessage(message as Message);
    });
    child.on('error', (error) => finish(error.message));
    child.on('close', (code, exitSignal) => finish(String(exitSignal ?? code)));

    send({ type: 'start', data });
    if (signal?.aborted) cancel();
    else signal?.addEventListener('abort', cancel);
  });
}

/** In a child: resolves once the message has left, since exiting earlier would lose it. */
export function sendToParent(message: { type: string; data?: unknown }): Promise<void> {
  return new Promise((resolve) => {
    if (process.connected) process.send?.(message, () => resolve());
    else resolve();
  });
}

/** In a child: follows the parent's commands, and never outlives the parent. */
export function listenToParent<Start>(task: { start(data: Start): unknown; cancel(): void }): void {
  process.on('message', (message: ParentMessage<Start>) => {
    if (message.type === 'start') task.start(message.data);
    else task.cancel();
  });
  process.on('disconnect', () => process.exit(0));
}

/** In a child: closes the channel, which ends the process. */
export function disconnectFromParent(): void {
  if (process.connected) process.disconnect?.();
}
