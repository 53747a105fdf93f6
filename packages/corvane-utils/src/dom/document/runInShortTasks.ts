const taskMs = 20;

/** Runs the steps with pauses in which the page reacts. Resolves to undefined once aborted. */
export async function runInShortTasks<Result>(
  steps: Iterator<undefined, Result>,
  signal: AbortSignal,
  afterStep?: () => void,
): Promise<Result | undefined> {
  let taskEnd = performance.now() + taskMs;
  for (let step = steps.next(); ; step = steps.next()) {
    if (step.done) return step.value;
    afterStep?.();
    if (performance.now() < taskEnd) continue;
    await scheduler.yield();
    if (signal.aborted) return undefined;
    taskEnd = performance.now() + taskMs;
  }
}
