import {
  type BasicError,
  type EitherResult,
  isTimeout,
  mayHaveArrived,
  ok,
} from 'corvane-err-utils';
import { resendIfLost } from './resendIfLost.ts';

/** Whether it is worth looking at once for what a failed request should have done. */
export function mayBeDone(error: BasicError): boolean {
  const { httpStatus = 0 } = error;
  const isRefused = httpStatus >= 400 && httpStatus < 500;
  return mayHaveArrived(error) && !isTimeout(error) && !isRefused;
}

/** Whether a code or a mail may arrive although its request has failed. A busy service (503) sends none. */
export const mayBeSent = (error: BasicError) =>
  error.httpStatus !== 503 && (isTimeout(error) || mayBeDone(error));

/**
 * For a change that must not be sent twice. If its response got lost, `findOutcome` looks whether the
 * service has made the change, and resolves to undefined if it hasn't, or if that can't be told.
 */
export async function confirmIfLost<Outcome>(
  write: () => Promise<EitherResult<Outcome>>,
  findOutcome: () => Promise<EitherResult<Outcome | undefined>>,
): Promise<EitherResult<Outcome>> {
  const result = await write();
  if (result.isOk() || !mayBeDone(result.value)) return result;
  const found = await resendIfLost(findOutcome);
  return found.isOk() && found.value !== undefined ? ok(found.value) : result;
}
