import type { SettingsPageId } from '#web/hooks/index.ts';
import { createQueryStateRoute, TabConfig } from '#web/service/tabs/index.ts';

export const settingsTabConfig = new TabConfig(
  'settings',
  createQueryStateRoute(['accountId', 'menuId']),
);

/** Opens the settings on a page, or on the first one. */
export function openSettingTab(state: { menuId?: SettingsPageId; accountId?: string } = {}): void {
  settingsTabConfig.showTab({ state });
}
