import type { CurrentWindowContract } from './currentWindow.ts';
import type { PlatformContract } from './platform.ts';

/** Every namespace that the main process offers to pages. */
export interface DesktopBridge {
  currentWindow: CurrentWindowContract;
  platform: PlatformContract;
}
