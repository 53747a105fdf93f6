import type { Services } from './services.ts';
import { setUpAccountWindows } from './setUpAccountWindows.ts';
import { setUpAppMenu } from './setUpAppMenu.ts';
import { setUpDataDirectory } from './setUpDataDirectory.ts';
import { setUpSystemFragments } from './setUpSystemFragments.ts';

/**
 * The features of the main process, one line each. They are set up in this order, before any page
 * loads and any account starts, so keep them quick: slow work waits for the `started` event.
 */
export const features: readonly ((services: Services) => void)[] = [
  setUpSystemFragments,
  setUpAccountWindows,
  setUpAppMenu,
  setUpDataDirectory,
];
