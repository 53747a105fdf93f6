import { isPassing } from 'corvane-err-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import type { toStorage } from '../drive/driveTypes.ts';

/** A request that takes longer than this is waiting for a connection. */
const longestCheckMs = 5000;

/** Asks the service for something short that is never cached. It takes no upload before a new sign-in. */
export async function isServiceReachable(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  storage: ReturnType<typeof toStorage>,
): Promise<boolean> {
  const late = Promise.withResolvers<false>();
  const timer = setTimeout(late.resolve, longestCheckMs, false);
  async function check() {
    const response = await requestClient.request('DriveGetStorageInfo', storage);
    return response.isOk() || !isPassing(response.value);
  }
  return Promise.race([check(), late.promise]).finally(() => clearTimeout(timer));
}
