import { type EitherResult, ok } from 'corvane-err-utils';

export interface TaskStep<Result> {
  /** The items of the current phase; absent while their number is unknown. */
  total?: number;
  done: number;
  taskResult: Result;
  isComplete: boolean;
}

/** Performs one step per call. After a failure, the next call repeats the same step. */
export type TaskExecutor<Result> = () => Promise<EitherResult<TaskStep<Result>>>;

export type CollectAndOperateTaskResult =
  { phase: 'Init' | 'Collecting' } | { phase: 'Operating'; operateTaskResult: undefined };

export const InitCollectAndOperateTaskResult: CollectAndOperateTaskResult = { phase: 'Init' };

/** The collect phase for items that are already known. */
export function createKnownItemsExecutor<Item>(
  items: readonly Item[],
): TaskExecutor<readonly Item[]> {
  return async () =>
    ok({ total: items.length, done: items.length, taskResult: items, isComplete: true });
}

export function createSliceExecutor<Item>(
  items: readonly Item[],
  sliceSize: number,
  operate: (slice: Item[], isLast: boolean) => Promise<EitherResult<unknown>>,
): TaskExecutor<undefined> {
  const total = items.length;
  let offset = 0;
  return async () => {
    const end = Math.min(offset + sliceSize, total);
    const isComplete = end === total;
    if (end > offset) {
      const result = await operate(items.slice(offset, end), isComplete);
      if (result.isErr()) return result;
    }
    offset = end;
    return ok({ total, done: end, taskResult: undefined, isComplete });
  };
}

/** Collects everything first, because operating changes what the query matches. */
export function createCollectAndOperateTaskExecutor<Collected>({
  collectTaskExecutor,
  createOperateTaskExecutor,
}: {
  collectTaskExecutor: TaskExecutor<Collected>;
  createOperateTaskExecutor: (collected: Collected) => TaskExecutor<undefined>;
}): TaskExecutor<CollectAndOperateTaskResult> {
  let operate: TaskExecutor<undefined> | undefined;
  return async () => {
    if (operate) {
      const step = await operate();
      if (step.isErr()) return step;
      return ok({
        ...step.value,
        taskResult: { phase: 'Operating', operateTaskResult: step.value.taskResult },
      });
    }
    const step = await collectTaskExecutor();
    if (step.isErr()) return step;
    if (step.value.isComplete) operate = createOperateTaskExecutor(step.value.taskResult);
    return ok({ ...step.value, taskResult: { phase: 'Collecting' }, isComplete: false });
  };
}
