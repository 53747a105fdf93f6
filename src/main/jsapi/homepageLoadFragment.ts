import { BridgeFragment } from 'desktop-bridge';
import type { HomepageLoadContract } from '#common/bridge/homepageLoad.ts';

/** Notified when the home page has subscribed to the application's events, and when it stops. */
export function createHomepageLoadJSAPI({
  onHomePageReady,
  onHomePageStopped,
}: {
  onHomePageReady: () => void;
  onHomePageStopped: () => void;
}): BridgeFragment<HomepageLoadContract> {
  return new BridgeFragment('homepageLoad', {
    ready: () => onHomePageReady(),
    stopped: () => onHomePageStopped(),
  });
}
