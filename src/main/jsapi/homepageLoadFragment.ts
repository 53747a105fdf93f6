import { BridgeFragment } from 'desktop-bridge';
import type { HomepageLoadContract } from '#common/bridge/homepageLoad.ts';

/** Hears when the home page listens to the events of the application. */
export function createHomepageLoadJSAPI({
  onHomePageReady,
}: {
  onHomePageReady: () => void;
}): BridgeFragment<HomepageLoadContract> {
  return new BridgeFragment('homepageLoad', { ready: () => onHomePageReady() });
}
