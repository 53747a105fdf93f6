import { EmailGroupLOutlinedIcon } from 'corvane-component';
import { defineTab } from '#web/service/tabs/index.ts';
import { groupTabConfig } from './groupTabConfig.ts';

export * from './groupTabConfig.ts';

export const groupTabs = [
  defineTab({
    config: groupTabConfig,
    titleKey: 'shell.module.group',
    Icon: EmailGroupLOutlinedIcon,
    loadView: async () => (await import('./GroupModule.tsx')).GroupModule,
  }),
];
