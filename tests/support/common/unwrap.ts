import type { EitherResult } from 'corvane-err-utils';

/** Returns the value of an Ok result, and fails the test with the error otherwise. */
export function unwrap<T>(result: EitherResult<T>): T {
  if (result.isErr()) throw new Error(`Expected an Ok result: ${JSON.stringify(result.value)}`);
  return result.value;
}
