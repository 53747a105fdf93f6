/** Runs a task of a queue. One that throws, against the house rule, must not stop the others. */
export async function runQueuedTask(task: () => Promise<unknown>): Promise<void> {
  try {
    await task();
  } catch (error) {
    console.error('A queued task threw an exception', error);
  }
}
