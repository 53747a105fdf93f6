import { type EitherResult, ok } from 'corvane-err-utils';
import { mayBeCreated } from './CreationGuard.ts';
import { resendIfLost } from './resendIfLost.ts';

/**
 * For a change that must not be sent twice. If its response got lost, `findOutcome` looks whether the
 * service has made the change, and resolves to undefined if it hasn't, or if that can't be told.
 */
export async function confirmIfLost<Outcome>(
  write: () => Promise<EitherResult<Outcome>>,
  findOutcome: () => Promise<EitherResult<Outcome | undefined>>,
): Promise<EitherResult<Outcome>> {
  const result = await write();
  if (result.isOk() || !mayBeCreated(result.value)) return result;
  const found = await resendIfLost(findOutcome);
  return found.isOk() && found.value !== undefined ? ok(found.value) : result;
}
