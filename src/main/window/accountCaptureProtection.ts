/*
 * Asks the service first whether the feature is on and then whether this account is denied
 * captures, and switches the protection for all accounts together. A failed request is returned
 * and changes nothing.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { isGraySwitchOn, type RequestClient } from 'corvane-request-routes';

/** Keeps the application's windows out of screen captures while an account runs that wants it so. */
export type ProtectAccount = (
  /** Aborted when the account ends. */
  signal: AbortSignal,
  client: RequestClient,
) => Promise<EitherResult<undefined>>;

export function createAccountCaptureProtection(
  setProtected: (enabled: boolean) => void,
): ProtectAccount {
  // Holds one signal for each restricted account that still runs.
  const restricted = new Set<AbortSignal>();

  return async (signal, client) => {
    if (signal.aborted) return ok();
    const gray = await client.request('GrayConfig', { client: 'web' });
    if (gray.isErr()) return gray;
    const isSwitchOn = isGraySwitchOn(gray.value, 'gray_enable_conditional_access_screen_capture');
    if (!isSwitchOn || signal.aborted) return ok();

    const accesses = await client.request('ConditionalAccessCheckMyAccesses', {});
    if (accesses.isErr()) return accesses;
    const isDenied = accesses.value.entries?.some(
      ({ key, decision }) => key === 'DENY_SCREENSHOT_OR_SCREEN_RECORDING' && decision === 'DENY',
    );
    // The account may have ended during the request; a listener added after the abort would never
    // run, and the protection would stay on.
    if (!isDenied || signal.aborted) return ok();

    restricted.add(signal);
    signal.addEventListener(
      'abort',
      () => {
        restricted.delete(signal);
        // With two restricted accounts, the end of the first leaves one entry and the protection
        // on.
        if (restricted.size === 0) setProtected(false);
      },
      { once: true },
    );
    if (restricted.size === 1) setProtected(true);
    return ok();
  };
}
