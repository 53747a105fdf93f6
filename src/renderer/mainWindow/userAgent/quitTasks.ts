import { norvo } from '../../norvo.ts';

const quitTasks = new Set<() => Promise<unknown>>();

/** Runs a task when the application quits, which waits for it. Returns how to remove the task. */
export function beforeQuit(task: () => Promise<unknown>): () => void {
  quitTasks.add(task);
  return () => void quitTasks.delete(task);
}

export async function finishQuitTasks(): Promise<void> {
  const results = await Promise.allSettled([...quitTasks].map((run) => run()));
  for (const result of results) {
    if (result.status === 'rejected') console.error('A task before the end failed.', result.reason);
  }
  await norvo.currentWindow.readyToQuit();
}
