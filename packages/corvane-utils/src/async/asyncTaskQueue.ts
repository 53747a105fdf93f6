import { runQueuedTask } from './runQueuedTask.ts';

/**
 * Runs tasks one after another. Each has a key, under which it can be replaced or cancelled. This
 * client uses `createSerialQueue`.
 */
export class AsyncTaskQueue {
  readonly queue = new Map<string, () => Promise<unknown>>();
  #_isExecuting = false;

  /** Adds a task, or replaces the waiting one of that key in its place. Starts nothing. */
  append(key: string, task: () => Promise<unknown>): void {
    this.queue.set(key, task);
  }

  /** Drops a waiting task; a running one goes on. */
  cancel(key: string): void {
    this.queue.delete(key);
  }

  /** Runs the waiting tasks until none is left, unless that is going on already. */
  async execute(): Promise<void> {
    while (!this.#_isExecuting) {
      const [next] = this.queue;
      if (!next) return;
      const [key, task] = next;
      this.queue.delete(key);
      this.#_isExecuting = true;
      await runQueuedTask(task);
      this.#_isExecuting = false;
    }
  }
}
