import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { startTimer } from '../async/startTimer.ts';

/** Calls that wait for a response from outside, each no longer than its time-out. */
export class PendingCalls {
  readonly #settlers = new Map<string, (result: EitherResult<unknown>) => void>();

  /** Begins to wait; the response is the outcome of the call. */
  start(id: string, timeoutMs: number, timeoutReason: string): Promise<EitherResult<unknown>> {
    const { promise, resolve } = Promise.withResolvers<EitherResult<unknown>>();
    const settle = (result: EitherResult<unknown>) => {
      cancelTimer();
      this.#settlers.delete(id);
      resolve(result);
    };
    const cancelTimer = startTimer(() => {
      settle(err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: timeoutReason }));
    }, timeoutMs);
    this.#settlers.set(id, settle);
    return promise;
  }

  isPending(id: string): boolean {
    return this.#settlers.has(id);
  }

  settle(id: string, result: EitherResult<unknown>): void {
    this.#settlers.get(id)?.(result);
  }

  /** Stops receiving responses; pending calls time out. */
  forgetAll(): void {
    this.#settlers.clear();
  }
}
