import { BridgeFragment } from 'desktop-bridge';
import type { PlatformContract } from '../../common/bridge/platform.ts';
import { currentPlatform } from '../utils/platform.ts';

/** The machine's real processor architecture, also where this process was built for another. */
export function getActualOsArch(
  platform = currentPlatform,
  arch: string = process.arch,
  environment: Readonly<Record<string, string | undefined>> = process.env,
): string {
  // A 32-bit program on 64-bit Windows finds the machine's own architecture in this variable.
  if (platform === 'win32' && arch === 'ia32') {
    return environment.PROCESSOR_ARCHITEW6432?.toLowerCase() ?? arch;
  }
  return arch;
}

/** Tells pages about the machine. */
export function createPlatformFragment(): BridgeFragment<PlatformContract> {
  return new BridgeFragment('platform', {
    getActualOsArch: () => getActualOsArch(),
    getPlatform: () => currentPlatform,
  });
}
