import { Err, isDiskFull } from 'corvane-err-utils';
import { createBackgroundWorkScheduler } from './createBackgroundWorkScheduler.ts';
import type { BackgroundWorkScheduler } from './schedulerTypes.ts';

export const offlineStorageWriteScope = Symbol('mail:offline-storage-write');

export const isBackgroundWriteSpaceExhausted = isDiskFull;

/** A scheduler that pauses offline writes when one finds the disk full, until `allowOneRetry`. */
export function createOfflineStorageWorkScheduler({
  onListenerError,
  onPaused,
}: {
  onListenerError(error: unknown): void;
  onPaused?(): void;
}): BackgroundWorkScheduler {
  const scheduler = createBackgroundWorkScheduler({
    onListenerError,
    onWorkSettled({ scope, outcome }) {
      const failure =
        outcome.status === 'rejected'
          ? outcome.reason
          : outcome.value instanceof Err && outcome.value.value;
      if (scope !== offlineStorageWriteScope || !isBackgroundWriteSpaceExhausted(failure)) return;
      scheduler.pauseScope({ scope, reason: 'storage-space-exhausted' });
      onPaused?.();
    },
  });
  return scheduler;
}
