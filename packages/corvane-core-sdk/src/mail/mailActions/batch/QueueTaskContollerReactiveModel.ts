import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel } from 'corvane-utils';
import type { TaskExecutor } from './taskExecutors.ts';

export interface QueueTaskValue<Result> {
  taskStatus: 'Running' | 'Failed' | 'Cancelled' | 'Done';
  taskResult: Result;
  total?: number;
  done?: number;
  error?: BasicError;
}

/** Runs a task step by step from its creation on, whether or not anything listens. */
export class QueueTaskContollerReactiveModel<Result> extends ReactiveModel<QueueTaskValue<Result>> {
  override isDropFromCache = false;
  readonly #taskExecutor: TaskExecutor<Result>;
  #running: Promise<void> | undefined;

  constructor({
    taskExecutor,
    initTaskResult,
  }: { taskExecutor: TaskExecutor<Result>; initTaskResult: Result }) {
    super({ initValue: { taskStatus: 'Running', taskResult: initTaskResult } });
    this.#taskExecutor = taskExecutor;
    this.#start();
  }

  /** Continues a failed or cancelled task with the step that it did not finish. */
  retry(): void {
    if (this.value.taskStatus === 'Running' || this.value.taskStatus === 'Done') return;
    this.setValue({ ...this.value, taskStatus: 'Running', error: undefined });
    this.#start();
  }

  /** Stops after the step that is under way. Nothing is undone. */
  cancel(): void {
    if (this.value.taskStatus !== 'Done') this.setValue({ ...this.value, taskStatus: 'Cancelled' });
  }

  /** Resolves once the task is done, has failed or has stopped after `cancel`. */
  async whenStopped(): Promise<QueueTaskValue<Result>> {
    await this.#running;
    return this.value;
  }

  override deactivate(): void {
    this.cancel();
  }

  #start(): void {
    // After `cancel` and `retry`, the step under way must not be started a second time.
    this.#running ??= this.#run();
  }

  async #run(): Promise<void> {
    do {
      const step = await this.#taskExecutor();
      const { taskStatus } = this.value;
      if (step.isErr()) {
        this.setValue({
          ...this.value,
          taskStatus: taskStatus === 'Running' ? 'Failed' : taskStatus,
          error: step.value,
        });
      } else {
        const { isComplete, ...progress } = step.value;
        this.setValue({ ...progress, taskStatus: isComplete ? 'Done' : taskStatus });
        if (isComplete) this.complete();
      }
    } while (this.value.taskStatus === 'Running');
    this.#running = undefined;
  }
}
