const sliceMs = 5;

/**
 * Runs tasks in order: at once while they are short, and otherwise in slices, so that the page can
 * respond in between.
 */
export class TaskSlices {
  readonly #tasks: (() => void)[] = [];
  #deadline = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  run(task: () => void): void {
    this.#tasks.push(task);
    this.#timer ??= this.#startSlice();
    this.#work();
  }

  /** Drops the tasks that have not run. */
  dispose(): void {
    this.#tasks.length = 0;
    clearTimeout(this.#timer);
  }

  #startSlice(): ReturnType<typeof setTimeout> {
    this.#deadline = performance.now() + sliceMs;
    return setTimeout(() => {
      this.#timer = undefined;
      if (this.#tasks.length === 0) return;
      this.#timer = this.#startSlice();
      this.#work();
    });
  }

  #work(): void {
    while (this.#tasks.length > 0 && performance.now() < this.#deadline) this.#tasks.shift()?.();
  }
}
