import { createNotificationFragment } from '../jsapi/notificationFragment.ts';
import { createPlatformFragment } from '../jsapi/platformFragment.ts';
import { createShellFragment } from '../jsapi/shellFragment.ts';
import { createSystemConfigFragment } from '../jsapi/systemConfigFragment.ts';
import type { Services } from './services.ts';

/**
 * Returns pages access to notifications, platform facts, the system browser and system settings.
 */
export function setUpSystemFragments({ host, bridge, router, stores }: Services): void {
  bridge.registerFragment(createNotificationFragment(host, router));
  bridge.registerFragment(createPlatformFragment());
  bridge.registerFragment(createShellFragment(host));
  bridge.registerFragment(createSystemConfigFragment(stores.systemStorage));
}
