import { BridgeFragment } from 'desktop-bridge';
import type { HomepageLoadContract } from '#common/bridge/homepageLoad.ts';

/** Notified when the home page has subscribed to the application's events. */
export function createHomepageLoadJSAPI({
  onHomePageReady,
}: {
  onHomePageReady: () => void;
}): BridgeFragment<HomepageLoadContract> {
  return new BridgeFragment('homepageLoad', { ready: () => onHomePageReady() });
}
