/*
 * Adds disk-space rules to the general scheduler for work in the offline write scope; other scopes
 * pass through unchanged. Each such write first asks hasRoom, and a refusal fails like a write
 * that hit a full disk. Either failure reaches the settlement hook, which pauses the scope without
 * a retry time.
 */
import { Err, GlobalErrCode, isDiskFull } from 'corvane-err-utils';
import { createBackgroundWorkScheduler } from './createBackgroundWorkScheduler.ts';
import type { BackgroundWorkScheduler, Work } from './schedulerTypes.ts';

export const offlineStorageWriteScope = Symbol('mail:offline-storage-write');

export const isBackgroundWriteSpaceExhausted = isDiskFull;

/**
 * A scheduler that pauses offline writes when one finds the disk full, or would leave too little to
 * others, until `allowOneRetry`.
 */
export function createOfflineStorageWorkScheduler({
  onListenerError,
  onPaused,
  hasRoom,
}: {
  onListenerError(error: unknown): void;
  onPaused?(): void;
  /** Looked up before each write. */
  hasRoom(): Promise<boolean>;
}): BackgroundWorkScheduler {
  const scheduler = createBackgroundWorkScheduler({
    onListenerError,
    onWorkSettled({ scope, outcome }) {
      // Work can fail in two ways: by rejecting, or by completing with an Err as its value.
      const failure =
        outcome.status === 'rejected'
          ? outcome.reason
          : outcome.value instanceof Err && outcome.value.value;
      if (scope !== offlineStorageWriteScope || !isBackgroundWriteSpaceExhausted(failure)) return;
      // This replaces the pause that a failed probe was testing, so the scheduler does not lift it
      // afterwards.
      scheduler.pauseScope({ scope, reason: 'storage-space-exhausted' });
      onPaused?.();
    },
  });
  async function runIfRoom<T>(run: Work<T>['run']): Promise<T> {
    if (await hasRoom()) return run();
    const cause = { code: GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE };
    throw new Error('Too little disk space is left for offline data.', { cause });
  }
  return {
    ...scheduler,
    schedule: (work) =>
      scheduler.schedule(
        work.scope === offlineStorageWriteScope
          ? { ...work, run: () => runIfRoom(work.run) }
          : work,
      ),
  };
}
