import { type EitherResult, err } from 'corvane-err-utils';

/** For toasts that show only the error's code. */
export const withoutTraceId = <Value>(result: EitherResult<Value>): EitherResult<Value> =>
  result.isErr() ? err({ ...result.value, traceId: undefined }) : result;
