import { norvo } from '../../norvo.ts';

const quitTasks = new Set<() => Promise<unknown>>();

/** Runs a task when the application quits, which waits for it. Returns how to remove the task. */
export function beforeQuit(task: () => Promise<unknown>): () => void {
  quitTasks.add(task);
  return () => void quitTasks.delete(task);
}

const openEditors = new Set<() => Promise<unknown>>();

/** The same for an open editor or form, which saves its text then. */
export function saveBeforeQuit(save: () => Promise<unknown>): () => void {
  const removeTask = beforeQuit(save);
  openEditors.add(save);
  return () => {
    removeTask();
    openEditors.delete(save);
  };
}

/** Whether an editor or a form is open, even if all of it is saved. */
export const hasOpenEditors = () => openEditors.size > 0;

export async function finishQuitTasks(): Promise<void> {
  const results = await Promise.allSettled([...quitTasks].map((run) => run()));
  for (const result of results) {
    if (result.status === 'rejected') console.error('A task before the end failed.', result.reason);
  }
  await norvo.currentWindow.readyToQuit();
}
