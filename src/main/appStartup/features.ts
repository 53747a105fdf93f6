import type { Services } from './services.ts';
import { setUpAccountWindows } from './setUpAccountWindows.ts';
import { setUpAttachments } from './setUpAttachments.ts';
import { setUpDataDirectory } from './setUpDataDirectory.ts';
import { setUpDiagnostics } from './setUpDiagnostics.ts';
import { setUpEditorClipboard } from './setUpEditorClipboard.ts';
import { setUpMailExport } from './setUpMailExport.ts';
import { setUpMenus } from './setUpMenus.ts';
import { setUpNewMailNotifications } from './setUpNewMailNotifications.ts';
import { setUpOfflineCache } from './setUpOfflineCache.ts';
import { setUpPackageUpgrades } from './setUpPackageUpgrades.ts';
import { setUpPageTelemetry } from './setUpPageTelemetry.ts';
import { setUpPrimaryIdentity } from './setUpPrimaryIdentity.ts';
import { setUpPstMailboxes } from './setUpPstMailboxes.ts';
import { setUpSystemFragments } from './setUpSystemFragments.ts';

/**
 * The features of the main process, one line each. They are set up in this order, before any page
 * loads and any account starts, so keep them quick: slow work waits for the `started` event.
 */
export const features: readonly ((services: Services) => void)[] = [
  setUpSystemFragments,
  setUpAccountWindows,
  setUpAttachments,
  setUpOfflineCache,
  setUpMenus,
  setUpNewMailNotifications,
  setUpPageTelemetry,
  setUpPrimaryIdentity,
  setUpDiagnostics,
  setUpDataDirectory,
  setUpEditorClipboard,
  setUpPstMailboxes,
  setUpMailExport,
  setUpPackageUpgrades,
];
