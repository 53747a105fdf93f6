export type FlushType = 'microtask' | 'idletask' | 'frametask';

export const Status = {
  Idle: 'idle',
  Pending: 'pending',
  Canceled: 'canceled',
  Done: 'done',
} as const;

export type Status = (typeof Status)[keyof typeof Status];

export const DEFAULT_FLUSH_TYPE: FlushType = 'microtask';
/** How long a busy page may defer an idle task, in milliseconds. */
export const FLUSH_MAX_WAIT = 100;

export const IS_SUPPORT_IDLE_TASK = typeof globalThis.requestIdleCallback === 'function';
export const IS_SUPPORT_FRAME_TASK = typeof globalThis.requestAnimationFrame === 'function';

/** Older pages lack idle callbacks, and Node has neither these nor frames. */
export function resolveSupportedType(
  flushType: string,
  { idle = IS_SUPPORT_IDLE_TASK, frame = IS_SUPPORT_FRAME_TASK } = {},
): FlushType {
  if (flushType === 'idletask' && idle) return 'idletask';
  if ((flushType === 'idletask' || flushType === 'frametask') && frame) return 'frametask';
  return 'microtask';
}

/** Work that runs once, at the end of the turn, before the next frame or when the page is idle. */
export class FlushTask {
  readonly flushType: FlushType;
  readonly supportedFlushType: FlushType;
  readonly #task: () => void;
  #status: Status = Status.Idle;
  #isRequested = false;
  #taskId = -1;

  constructor(
    task: () => void,
    { flushType = DEFAULT_FLUSH_TYPE }: { flushType?: FlushType } = {},
  ) {
    this.#task = task;
    this.flushType = flushType;
    this.supportedFlushType = resolveSupportedType(flushType);
  }

  static create(task: () => void, options?: { flushType?: FlushType }): FlushTask {
    return new FlushTask(task, options);
  }

  start(): this {
    this.#status = Status.Pending;
    if (!this.#isRequested) {
      this.#isRequested = true;
      this.#requestTask();
    }
    return this;
  }

  cancel(): this {
    this.#status = Status.Canceled;
    this.#cancelTask();
    return this;
  }

  getStatus(): Status {
    return this.#status;
  }

  #requestTask(): void {
    const run = () => this.#run();
    if (this.supportedFlushType === 'idletask') {
      this.#taskId = requestIdleCallback(run, { timeout: FLUSH_MAX_WAIT });
    } else if (this.supportedFlushType === 'frametask') {
      this.#taskId = requestAnimationFrame(run);
    } else {
      queueMicrotask(run);
    }
  }

  /** A microtask can't be withdrawn: it finds the status changed. */
  #cancelTask(): void {
    if (this.#taskId < 0) return;
    if (this.supportedFlushType === 'idletask') cancelIdleCallback(this.#taskId);
    if (this.supportedFlushType === 'frametask') cancelAnimationFrame(this.#taskId);
  }

  #run(): void {
    if (this.#status !== Status.Pending) return;
    this.#task();
    this.#status = Status.Done;
  }
}
