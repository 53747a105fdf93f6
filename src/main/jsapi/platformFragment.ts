/*
 * Answers pages on request only: the platform comes from an imported value, while getActualOsArch
 * is called anew for each request.
 */
import { BridgeFragment } from 'desktop-bridge';
import type { PlatformContract } from '#common/bridge/platform.ts';
import { currentPlatform } from '../utils/platform.ts';
import { getActualOsArch } from '../utils/system/index.ts';

/** Tells pages about the machine. */
export function createPlatformFragment(): BridgeFragment<PlatformContract> {
  return new BridgeFragment('platform', {
    getActualOsArch: () => getActualOsArch(),
    getPlatform: () => currentPlatform,
  });
}
