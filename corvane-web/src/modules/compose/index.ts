import { EditLOutlinedIcon } from 'corvane-component';
import { defineTab } from '#web/service/tabs/index.ts';
import { composeTabConfig } from './tabs/composeTabConfig.ts';

export * from './quote/composeFromMailData.ts';
export * from './quote/loadQuoteSettings.ts';
export * from './quote/quoteLabels.ts';
export * from './tabs/composeDefaults.ts';
export * from './tabs/composeOpeners.ts';
export * from './tabs/composeTabConfig.ts';

export const composeTabs = [
  defineTab({
    config: composeTabConfig,
    titleKey: 'shell.module.compose',
    Icon: EditLOutlinedIcon,
    loadView: async () => (await import('./ComposePlaceholder.tsx')).ComposePlaceholder,
  }),
];
