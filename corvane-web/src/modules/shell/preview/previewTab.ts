import { AttachmentIcon } from 'corvane-component';
import { defineTab, previewTabConfig } from '#web/service/tabs/index.ts';

export const previewTab = defineTab({
  config: previewTabConfig,
  titleKey: 'shell.module.preview',
  Icon: AttachmentIcon,
  loadView: async () => (await import('./PreviewTabView.tsx')).PreviewTabView,
});
