import { EditLOutlinedIcon } from 'corvane-component';
import { mailMergeComposeTabConfig } from '#web/modules/compose/index.ts';
import { defineTab } from '#web/service/tabs/index.ts';

export const mailMergeTab = defineTab({
  config: mailMergeComposeTabConfig,
  titleKey: 'compose.mail.merge',
  Icon: EditLOutlinedIcon,
  loadView: async () => (await import('./page/MailMergeTab.tsx')).MailMergeTab,
});
