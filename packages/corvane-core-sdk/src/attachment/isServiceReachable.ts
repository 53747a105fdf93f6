import { isOutOfReach } from 'corvane-err-utils';
import { waitUpTo } from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import type { toStorage } from '../drive/driveTypes.ts';

/** A request that takes longer than this is waiting for a connection. */
const longestCheckMs = 5000;

/** Asks the service for something short that is never cached. It takes no upload before a new sign-in. */
export async function isServiceReachable(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  storage: ReturnType<typeof toStorage>,
): Promise<boolean> {
  const check = requestClient.request('DriveGetStorageInfo', storage);
  const response = await waitUpTo(longestCheckMs, check);
  return response !== undefined && (response.isOk() || !isOutOfReach(response.value));
}
