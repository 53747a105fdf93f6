import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { startTimer } from '../async/startTimer.ts';
import type { ReactiveModel } from './reactiveModel.ts';

/** Waits until the value of a model passes a test, for as long as it takes or up to a time-out. */
export async function getReactiveValueUntil<T>(
  model: Pick<ReactiveModel<unknown, T>, 'value' | 'onUpdate'>,
  predicate: (value: T) => boolean,
  { timeoutMS }: { timeoutMS?: number } = {},
): Promise<EitherResult<T>> {
  const current = model.value;
  if (predicate(current)) return ok(current);

  const { promise, resolve } = Promise.withResolvers<EitherResult<T>>();
  const leave = model.onUpdate((value) => {
    if (predicate(value)) resolve(ok(value));
  });
  const cancel = () =>
    resolve(
      err({
        code: GlobalErrCode.GET_REACTIVE_MODEL_VALUE_TIMEOUT,
        reason: `Reactive Model did not react to predicated value within ${timeoutMS}ms`,
      }),
    );
  const cancelTimer = timeoutMS === undefined ? undefined : startTimer(cancel, timeoutMS);
  const result = await promise;
  leave();
  cancelTimer?.();
  return result;
}
