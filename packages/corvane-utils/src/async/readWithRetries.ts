import { type BasicError, type EitherResult, mayWorkLater } from 'corvane-err-utils';
import { ExponentialBackOff } from './exponentialBackOff.ts';

/** The pauses between the attempts to read what the service can't give just now. */
export const createReadBackOff = () =>
  new ExponentialBackOff({ baseTimeFactor: 1000, maxIntervalTime: 10 * 60_000 });

/**
 * Sends a read until the service has responded or refused it, or until `signal` aborts. For what is read only
 * once, such as at the start: one failure would otherwise last until the next.
 */
export async function readWithRetries<T, E extends BasicError>(
  read: () => Promise<EitherResult<T, E>>,
  { signal, onFailure }: { signal: AbortSignal; onFailure?: (result: EitherResult<T, E>) => void },
): Promise<EitherResult<T, E>> {
  const backOff = createReadBackOff();
  for (;;) {
    const result = await read();
    if (signal.aborted || result.isOk() || !mayWorkLater(result.value)) return result;
    onFailure?.(result);
    await backOff.waitBackOff(signal);
    if (signal.aborted) return result;
  }
}
