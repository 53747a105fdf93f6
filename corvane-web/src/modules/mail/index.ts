import { AuditIcon, MailLOutlinedIcon, ReadEmailLOutlinedIcon } from 'corvane-component';
import { defineTab, loadTabPlaceholder } from '#web/service/tabs/index.ts';
import {
  mailAuditDetailTabConfig,
  mailAuditTabConfig,
  mailTabConfig,
  standaloneMailTabConfig,
} from './routes/index.ts';

export { PlainTextRenderer } from './body/PlainTextRenderer.tsx';
export { useDisplayableBody } from './body/useDisplayableBody.ts';
export * from './routes/index.ts';
export { copyReadAttachment, getCopiedAttachment } from './shared/attachmentClipboard.ts';
export * from './shared/dragData.ts';

export const loadPopupDetail = () => import('./standalone/PopupDetail.tsx');

export const mailTabs = [
  defineTab({
    config: mailTabConfig,
    titleKey: 'shell.module.mail',
    Icon: MailLOutlinedIcon,
    loadView: async () => (await import('./frame/MailModule.tsx')).MailModule,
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
  defineTab({
    config: mailAuditDetailTabConfig,
    titleKey: 'shell.module.mailAudit',
    Icon: AuditIcon,
    loadView: loadTabPlaceholder,
  }),
];
