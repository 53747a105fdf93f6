import { AuditIcon, MailLOutlinedIcon, ReadEmailLOutlinedIcon } from 'corvane-component';
import { defineTab, loadTabPlaceholder } from '#web/service/tabs/index.ts';
import { mailAuditTabConfig } from './tabs/mailAuditTabConfig.ts';
import { mailTabConfig } from './tabs/mailTabConfig.ts';
import { standaloneMailTabConfig } from './tabs/standaloneMailTabConfig.ts';

export * from './tabs/mailAuditTabConfig.ts';
export * from './tabs/mailTabConfig.ts';
export * from './tabs/standaloneMailTabConfig.ts';

export const mailTabs = [
  defineTab({
    config: mailTabConfig,
    titleKey: 'shell.module.mail',
    Icon: MailLOutlinedIcon,
    loadView: async () => (await import('./inbox/Inbox.tsx')).Inbox,
  }),
  defineTab({
    config: standaloneMailTabConfig,
    titleKey: 'shell.module.mailDetail',
    Icon: ReadEmailLOutlinedIcon,
    loadView: async () => (await import('./standalone/StandaloneMailTab.tsx')).StandaloneMailTab,
  }),
  defineTab({
    config: mailAuditTabConfig,
    titleKey: 'shell.module.mailAudit',
    Icon: AuditIcon,
    loadView: loadTabPlaceholder,
  }),
];
