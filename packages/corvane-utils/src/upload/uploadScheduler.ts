import type { BasicError, EitherResult } from 'corvane-err-utils';
import { AsyncTaskStatus } from 'corvane-interface';
import { AsyncTaskQueue } from '../async/index.ts';
import { type Speedometer, speedometer } from './speedometer.ts';

/** What an owner hands over for one upload. */
export interface UploadTask<Info, Payload> {
  /** What the owner knows of the file; it comes back unchanged. */
  info: Info;
  /** Starts the upload, which reports to the given callbacks and ends with one `onFinish`. */
  uploadFunc: (callbacks: {
    onFinish: (result: EitherResult<Payload>) => void;
    onProgress: (progress: { loaded: number; total: number }) => void;
    /** Says that the upload waits for the connection, until its next progress. */
    onConnectionLost: () => void;
  }) => { cancel: () => void };
}

export interface UploadTaskRecord<Info, Payload> {
  info: Info;
  status: AsyncTaskStatus;
  loaded?: number;
  total?: number;
  speedometer?: Speedometer;
  /** Bytes per millisecond. */
  speedBpms?: number;
  isConnectionLost?: boolean;
  payload?: Payload;
  error?: BasicError;
  /** Stops the upload while it runs. */
  cancel?: () => void;
}

/** An upload as a page shows it; figures that aren't known yet are 0. */
export interface UploadTaskInfo<Info, Payload> {
  taskId: string;
  info: Info;
  status: AsyncTaskStatus;
  speedBpms: number;
  loaded: number;
  total: number;
  /** Present while the upload waits for the connection. */
  isConnectionLost?: true;
  payload: Payload | undefined;
  error: BasicError | undefined;
}

const speedMeasuringPeriod = 2000;

/** Runs uploads one after another and tells how each of them stands. */
export class UploadScheduler<Info, Payload> {
  readonly #tasks = new Map<string, UploadTaskRecord<Info, Payload>>();
  readonly #queue = new AsyncTaskQueue();
  readonly #subscriptions = new Set<{ callback: () => void }>();
  #speedTimer: ReturnType<typeof setInterval> | undefined;

  /** Queues uploads; a task that already has the id is stopped and replaced in its place. */
  setTasks(tasks: readonly (readonly [string, UploadTask<Info, Payload>])[]): void {
    for (const [taskId, { info, uploadFunc }] of tasks) {
      this.#tasks.get(taskId)?.cancel?.();
      const record: UploadTaskRecord<Info, Payload> = { info, status: AsyncTaskStatus.InQueue };
      this.#tasks.set(taskId, record);
      this.#queue.append(taskId, () => this.#upload(record, uploadFunc));
    }
    this.#emitChange();
    void this.#queue.execute();
  }

  /** Lists files that need no upload any more. One that still runs under the same id is stopped. */
  setFinishedTasks(tasks: readonly (readonly [string, UploadTaskRecord<Info, Payload>])[]): void {
    for (const [taskId, record] of tasks) {
      const earlier = this.#tasks.get(taskId);
      this.#queue.cancel(taskId);
      this.#tasks.set(taskId, record);
      earlier?.cancel?.();
    }
    this.#emitChange();
  }

  /** Takes a task out of the list; it never starts, or stops if it runs. */
  deleteTask(taskId: string): void {
    const record = this.#tasks.get(taskId);
    if (!record) {
      console.error(`Cannot find task with ID:[${taskId}] in PHASE:[deleteTask]`);
      return;
    }
    this.#queue.cancel(taskId);
    this.#tasks.delete(taskId);
    record.cancel?.();
    this.#emitChange();
  }

  /** How every task stands, in the order in which they came. */
  getTasksInfo(): UploadTaskInfo<Info, Payload>[] {
    return Array.from(this.#tasks, ([taskId, record]) => ({
      taskId,
      info: record.info,
      status: record.status,
      speedBpms: record.speedBpms ?? 0,
      loaded: record.loaded ?? 0,
      total: record.total ?? 0,
      ...(record.isConnectionLost && { isConnectionLost: true }),
      payload: record.payload,
      error: record.error,
    }));
  }

  /** Calls back after every change; the response ends this one subscription. */
  onUpdate(callback: () => void): () => void {
    const subscription = { callback };
    this.#subscriptions.add(subscription);
    return () => {
      this.#subscriptions.delete(subscription);
    };
  }

  /** Measures the running uploads from now on, if there are any. */
  tryStartSpeedUpdateTimer(): void {
    if (this.#speedTimer !== undefined || this.#runningTasks().length === 0) return;
    this.#speedTimer = setInterval(() => {
      for (const record of this.#runningTasks()) measureSpeed(record);
      this.#emitChange();
    }, speedMeasuringPeriod);
  }

  /** Ends the measuring. */
  tryStopSpeedUpdateTimer(): void {
    clearInterval(this.#speedTimer);
    this.#speedTimer = undefined;
  }

  /** Settles when the upload is over or cancelled, which lets the next one start. */
  #upload(
    record: UploadTaskRecord<Info, Payload>,
    uploadFunc: UploadTask<Info, Payload>['uploadFunc'],
  ): Promise<void> {
    return new Promise((resolve) => {
      let isOver = false;
      const end = () => {
        isOver = true;
        record.cancel = undefined;
        if (this.#runningTasks().length === 0) this.tryStopSpeedUpdateTimer();
        resolve();
      };

      record.status = AsyncTaskStatus.InProgress;
      const upload = uploadFunc({
        onProgress: ({ loaded, total }) => {
          if (isOver) return;
          record.loaded = loaded;
          record.total = total;
          record.isConnectionLost = false;
          this.#emitChange();
        },
        onConnectionLost: () => {
          if (isOver) return;
          record.isConnectionLost = true;
          this.#emitChange();
        },
        onFinish: (result) => {
          if (isOver) return;
          if (result.isOk()) {
            record.status = AsyncTaskStatus.Successful;
            record.payload = result.value;
          } else {
            record.status = AsyncTaskStatus.Failed;
            record.error = result.value;
          }
          end();
          this.#emitChange();
        },
      });
      if (isOver) return;

      record.cancel = () => {
        end();
        upload.cancel();
      };
      this.tryStartSpeedUpdateTimer();
      this.#emitChange();
    });
  }

  #runningTasks(): UploadTaskRecord<Info, Payload>[] {
    return [...this.#tasks.values()].filter(({ status }) => status === AsyncTaskStatus.InProgress);
  }

  #emitChange(): void {
    for (const { callback } of this.#subscriptions) callback();
  }
}

function measureSpeed(record: UploadTaskRecord<unknown, unknown>): void {
  if (record.loaded === undefined) return;
  if (!record.speedometer) {
    record.speedometer = speedometer({ initialValue: record.loaded });
    return;
  }
  record.speedometer.record(record.loaded);
  record.speedBpms = record.speedometer.check();
}
