/*
 * Gathers the public exports of the settings module and registers its tab.
 */
import { SettingIcon } from 'corvane-component';
import { defineTab } from '#web/service/tabs/index.ts';
import { settingsTabConfig } from './settingsTabConfig.ts';

export * from './contributions.ts';
export * from './rules/useNewMailRuleEditor.tsx';
export * from './settingsTabConfig.ts';
export * from './useInvalidSettingMenuIds.ts';

export const settingsTabs = [
  defineTab({
    config: settingsTabConfig,
    titleKey: 'shell.module.settings',
    Icon: SettingIcon,
    // The dynamic import delays loading the settings view until the tab asks for it.
    loadView: async () => (await import('./SettingsTab.tsx')).SettingsTab,
  }),
];
