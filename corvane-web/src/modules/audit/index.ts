/*
 * Defines the tabs for the list of held mails and for a single one. Their views are imported
 * inside `loadView`, so importing this module alone doesn't load them.
 */
import { AuditIcon } from 'corvane-component';
import { mailAuditDetailTabConfig, mailAuditTabConfig } from '#web/modules/mail/index.ts';
import { defineTab } from '#web/service/tabs/index.ts';

export const auditTabs = [
  defineTab({
    config: mailAuditTabConfig,
    titleKey: 'shell.module.mailAudit',
    Icon: AuditIcon,
    loadView: async () => (await import('./list/MailAuditTab.tsx')).MailAuditTab,
  }),
  defineTab({
    config: mailAuditDetailTabConfig,
    titleKey: 'shell.module.mailAudit',
    Icon: AuditIcon,
    loadView: async () =>
      (await import('./detail/StandAloneMailAuditDetail.tsx')).StandAloneMailAuditDetail,
  }),
];
