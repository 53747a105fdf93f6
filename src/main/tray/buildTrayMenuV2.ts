/*
 * Turns named callbacks into translated menu items, so a caller picks entries and their order by
 * the object it writes. Labels are translated at the time of the call, so a change of language
 * needs a new call.
 */
import type { TFunction } from 'i18next';
import type { HostMenuItem } from '../host/index.ts';

export const menuItemLanguageKey = {
  openMainWindow: 'desktop.menu.openMainWindow',
  showPreferenceWindow: 'desktop.menu.preference',
  checkForUpdate: 'desktop.menu.checkforupdates',
  clearCache: 'desktop.menu.clearCache',
  openLogsFolder: 'desktop.menu.openLogsFolder',
  openUserDataFolder: 'desktop.menu.openUserDataFolder',
  showAboutWindow: 'desktop.menu.about',
  quitApp: 'desktop.menu.quit',
} as const;

type MenuItemKey = keyof typeof menuItemLanguageKey;
export type MenuCallbacks = Partial<Record<MenuItemKey, (() => void) | undefined>>;

/** One item per callback that is present, in the order in which the caller wrote them. */
export function buildTrayMenuV2(callbacks: MenuCallbacks, t: TFunction): HostMenuItem[] {
  // Object.keys yields names like these in the order they were written.
  return (Object.keys(callbacks) as MenuItemKey[]).flatMap((key) => {
    const click = callbacks[key];
    // An empty array adds nothing, so a callback that is undefined leaves no gap.
    return click ? [{ type: 'normal', key, label: t(menuItemLanguageKey[key]), click }] : [];
  });
}
