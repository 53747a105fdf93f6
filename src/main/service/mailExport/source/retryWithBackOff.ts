import type { EitherResult } from 'corvane-err-utils';
import { ExponentialBackOff } from 'corvane-utils';

const RETRY_COUNT = 2;

/** Rides out a hiccup of the network. A longer outage is for the user to sort out. */
export async function retryWithBackOff<T>(
  request: () => Promise<EitherResult<T>>,
  signal: AbortSignal,
): Promise<EitherResult<T>> {
  const backOff = new ExponentialBackOff({ baseTimeFactor: 250, maxIntervalTime: 2000 });
  let result = await request();
  for (let retry = 0; retry < RETRY_COUNT && result.isErr(); retry++) {
    await backOff.waitBackOff(signal);
    if (signal.aborted) break;
    result = await request();
  }
  return result;
}
