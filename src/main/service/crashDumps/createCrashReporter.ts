/*
 * Starts crash capture in the way the platform needs. On Windows the host writes dumps to a folder
 * in the user data and uploads nothing; on macOS the newest dump is preserved first, and then the
 * addon is loaded and started. A flag keeps the Windows capture from starting twice, whereas each
 * call on macOS does all its steps again.
 */
import { join } from 'node:path';
import type { HostCrashCapture } from '../../host/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import { getPreservedCrashDumpPath, preserveLatestCrashDump } from './crashDumps.ts';

const logger = getLogger('main.crashreport');

/** The maker's crash reporter for macOS. */
export interface CrashReportAddon {
  initCrashReporter(options: {
    common: { version: string; userId: string };
    mac: { appkey: string };
  }): unknown;
}

export function createCrashReporter({
  platform,
  userDataPath,
  version,
  appkey,
  capture,
  loadAddon,
}: {
  platform: string;
  userDataPath: string;
  version: string;
  appkey: string;
  /** Absent on systems whose host captures no crashes. */
  capture: HostCrashCapture | undefined;
  /**
   * Called only when the reporter starts on macOS, so the other systems never load the addon.
   */
  loadAddon(): CrashReportAddon;
}) {
  let hasStartedOnWindows = false;

  function startOnWindows(hostCapture: HostCrashCapture, userId: string): void {
    const path = join(userDataPath, 'crashDumps');
    if (hasStartedOnWindows) {
      logger.debug(
        `initCrashReporter skipped duplicate windows start, userId: ${userId}, crashDumpsPath: ${path}`,
      );
      return;
    }
    // Set before the start, so that the capture begins with this folder.
    hostCapture.dumpsPath = path;
    hostCapture.start({ uploadToServer: false, ignoreSystemCrashHandler: true });
    // Set after the start has succeeded: if it throws, a later call tries again.
    hasStartedOnWindows = true;
    logger.debug(`initCrashReporter userId: ${userId}, platform: windows, crashDumpsPath: ${path}`);
  }

  function startOnMac({ dumpsPath }: HostCrashCapture, userId: string): void {
    const preserved = preserveLatestCrashDump({
      crashDumpsDir: dumpsPath,
      preservedCrashDumpPath: getPreservedCrashDumpPath(userDataPath),
    });
    // A dump that can't be kept is only logged, as the reporter has to start all the same.
    if (preserved.isErr()) logger.warn(`preserve crash dump failed: ${preserved.value.reason}`);
    const addon = loadAddon();
    logger.debug(`initCrashReporter userId: ${userId}`);
    addon.initCrashReporter({ common: { version, userId }, mac: { appkey } });
  }

  return {
    /** Starts crash capture on Windows and macOS; elsewhere nothing. */
    initCrashReporter(userId = 'default'): void {
      if (capture && platform === 'win32') startOnWindows(capture, userId);
      if (capture && platform === 'darwin') startOnMac(capture, userId);
    },
  };
}
