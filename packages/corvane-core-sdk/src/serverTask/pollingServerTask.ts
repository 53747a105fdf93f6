import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { AsyncTaskStatus } from 'corvane-interface';
import type { ServerTask } from 'corvane-request-routes';
import { polling } from './polling.ts';
import type { ServerTaskDeps } from './ServerTaskListReactiveModel.ts';
import type { ServerTaskReactiveModel } from './ServerTaskReactiveModel.ts';

/** About five minutes in all. */
const schedule = { maxPollingCount: 64, baseTimeFactor: 250, maxIntervalTime: 5000 };

export function isServerTaskFinished({ status }: ServerTask): boolean {
  return status === AsyncTaskStatus.Successful || status === AsyncTaskStatus.Failed;
}

/** Refreshes the task list until the task has ended, successfully or not. */
export async function pollingServerTask(
  deps: ServerTaskDeps,
  taskModel: ServerTaskReactiveModel,
): Promise<EitherResult<ServerTask>> {
  const { promise, resolve } = Promise.withResolvers<EitherResult<ServerTask>>();
  const resolveIfFinished = () => {
    const { task } = taskModel.value;
    if (task && isServerTaskFinished(task)) resolve(ok(task));
  };
  const giveUp = () =>
    resolve(
      err({
        code: GlobalErrCode.SERVER_TASK_POLLING_TIMEOUT,
        reason: 'the server task did not finish in time',
      }),
    );

  let remaining = schedule.maxPollingCount;
  const timer = polling({
    ...schedule,
    async callback() {
      if (deps.isDisposed()) return giveUp();
      remaining -= 1;
      const isLast = remaining === 0;
      const result = await deps.getServerTaskListRM().reload();
      // The task goes on at the service, whether or not one poll gets through.
      if (!isLast) return;
      if (result.isErr()) resolve(result);
      else giveUp();
    },
  });

  const unsubscribe = taskModel.onUpdate(resolveIfFinished);
  resolveIfFinished();
  timer.start();
  const result = await promise;
  timer.stop();
  unsubscribe();
  return result;
}
