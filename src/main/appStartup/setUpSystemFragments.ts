import { createNotificationFragment } from '../jsapi/notificationFragment.ts';
import { createPlatformFragment } from '../jsapi/platformFragment.ts';
import { createShellFragment } from '../jsapi/shellFragment.ts';
import { createSystemConfigFragment } from '../jsapi/systemConfigFragment.ts';
import { showUntil } from '../service/notifications/showUntil.ts';
import type { Services } from './services.ts';

/**
 * Returns pages access to notifications, platform facts, the system browser and system settings.
 */
export function setUpSystemFragments({ host, bridge, router, stores, accounts }: Services): void {
  const notifications = createNotificationFragment(async (options, accountId) => {
    if (!accountId) return host.showNotification(options);
    const account = await accounts.getInstance(accountId);
    return account?.isOk() ? showUntil(account.value.lifecycleSignal, host, options) : undefined;
  }, router);
  bridge.registerFragment(notifications);
  bridge.registerFragment(createPlatformFragment());
  bridge.registerFragment(createShellFragment(host));
  bridge.registerFragment(createSystemConfigFragment(stores.systemStorage));
}
