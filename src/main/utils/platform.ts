export type PlatformName = 'darwin' | 'win32' | 'linux' | 'ohos';

// HarmonyOS is none of the platforms that Node's own types know.
const reported: string = process.platform;

/** The system that the application runs on. */
export const currentPlatform: PlatformName =
  reported === 'darwin' || reported === 'win32' || reported === 'ohos' ? reported : 'linux';

export const isMacOS = currentPlatform === 'darwin';
export const isWindows = currentPlatform === 'win32';
export const isLinux = currentPlatform === 'linux';
export const isHarmonyOS = currentPlatform === 'ohos';
