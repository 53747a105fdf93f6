import { runQueuedTask } from './runQueuedTask.ts';

/** Runs a limited number of tasks at once; the others wait for their turn. */
export class ConcurrentQueue {
  readonly maxConcurrent: number;
  #queue: (() => Promise<unknown>)[] = [];
  #runningCount = 0;
  #disposed = false;

  constructor(maxConcurrent = 3) {
    this.maxConcurrent = maxConcurrent;
  }

  /** Runs the task and waits for it, or puts it in line and returns at once. */
  async execute(task: () => Promise<unknown>): Promise<void> {
    if (this.#disposed) return;
    if (this.#runningCount >= this.maxConcurrent) {
      this.#queue.push(task);
      return;
    }
    this.#runningCount += 1;
    await runQueuedTask(task);
    this.#runningCount -= 1;
    const next = this.#queue.shift();
    if (next) void this.execute(next);
  }

  /** Drops the waiting tasks and every later one; those that run go on to their end. */
  dispose(): void {
    this.#disposed = true;
    this.#queue = [];
  }
}
