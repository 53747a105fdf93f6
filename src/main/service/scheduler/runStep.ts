/*
 * Wraps one scheduled entry so that its outcome arrives as an EitherResult, with cancellation and
 * throws turned into errors. A write that found the disk full is scheduled again at the end of the
 * queue, where it waits for the scope to open.
 */
import { type EitherResult, err } from 'corvane-err-utils';
import {
  isBackgroundWriteSpaceExhausted,
  offlineStorageWriteScope,
} from './createOfflineStorageWorkScheduler.ts';
import type { BackgroundWorkScheduler, Work } from './schedulerTypes.ts';

export const workCancelledError = {
  code: 'background-work:cancelled',
  reason: 'The work was cancelled before it started',
};

/** Runs one step of a longer job. An offline write that finds the disk full waits and is repeated. */
export async function runStep<T>(
  scheduler: BackgroundWorkScheduler,
  work: Work<EitherResult<T>>,
  signal: AbortSignal,
): Promise<EitherResult<T>> {
  while (!signal.aborted) {
    const { result, cancel } = scheduler.schedule(work);
    // Aborting withdraws a queued entry; one already running goes on, and its outcome still
    // counts.
    signal.addEventListener('abort', cancel);
    const step = await result
      .then(
        (settled) => (settled.status === 'completed' ? settled.value : err(workCancelledError)),
        (cause) => err({ code: 'background-work:threw', reason: 'The work threw', cause }),
      )
      .finally(() => signal.removeEventListener('abort', cancel));
    const isPaused =
      work.scope === offlineStorageWriteScope &&
      step.isErr() &&
      isBackgroundWriteSpaceExhausted(step.value);
    if (!isPaused) return step;
  }
  return err(workCancelledError);
}
