import type { CoreSDK } from '#web/hooks/host/index.ts';
import { norvo } from '../../norvo.ts';

/**
 * Tells the main process whether the next start offers several accounts. It stays on while more
 * than one is signed in, and a failed request leaves the stored decision as it is.
 */
export async function cacheMultiAccountDecision(primarySdk: CoreSDK, hasSeveralAccounts: boolean) {
  const switches = await primarySdk.settingsSDK.grayConfig.get();
  if (switches.isErr()) return;
  const isReleased = switches.value.gray_enable_desktop_multi_account === 'true';
  await norvo.systemConfig.cacheMultiAccountEnabled(isReleased || hasSeveralAccounts);
}
