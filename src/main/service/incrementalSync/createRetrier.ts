/*
 * Runs tasks under a name and collects the failed ones for a shared, delayed retry. `run` puts a
 * failed task into a map, and `retry` empties that map and hands its tasks back to `run`. An abort
 * stops the timer and keeps further tasks from starting.
 */
import type { BasicError, EitherResult } from 'corvane-err-utils';
import { createCountDown, ExponentialBackOff } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';

const logger = getLogger('main.service.incrementalSync');

type Task = () => Promise<EitherResult<unknown>>;

/**
 * Runs named tasks, and retries the failed ones together with back-off until they succeed. `onError`
 * gets the first failure of each until then.
 */
export function createRetrier(lifecycleSignal: AbortSignal, onError: (error: BasicError) => void) {
  const backOff = new ExponentialBackOff({ baseTimeFactor: 1000, maxIntervalTime: 60_000 });
  const timer = createCountDown();
  const failed = new Map<string, Task>();
  const reported = new Set<string>();
  lifecycleSignal.addEventListener('abort', timer.stop, { once: true });

  async function run(name: string, task: Task): Promise<void> {
    if (lifecycleSignal.aborted) return;
    const result = await task();
    if (result.isOk()) reported.delete(name);
    if (result.isOk() || lifecycleSignal.aborted) return;
    if (!reported.has(name)) onError(result.value);
    reported.add(name);
    logger.warn(`sync of ${name} failed. code: ${result.value.code}`);
    // The first failure of a round starts the timer and later ones join it, so the size must be
    // checked before the task is added.
    if (failed.size === 0) timer.start(backOff.nextDelay(), retry);
    failed.set(name, task);
  }

  async function retry(): Promise<void> {
    const tasks = [...failed];
    // Emptied before the tasks run, so that the first one to fail again starts the next timer.
    failed.clear();
    await Promise.all(tasks.map(([name, task]) => run(name, task)));
    // One task that still fails keeps the longer delays for all.
    if (failed.size === 0) backOff.reset();
  }

  return run;
}
