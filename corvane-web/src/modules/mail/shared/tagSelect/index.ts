import { lazyPanel } from '../lazyPanel.tsx';

export type { MailTagSelectProps } from './tagSelectProps.ts';

export const MailTagSelectV2 = lazyPanel(
  async () => (await import('./MailTagSelectV2.tsx')).MailTagSelectV2,
);

export const MailToolbarTagSelect = lazyPanel(
  async () => (await import('./MailToolbarTagSelect.tsx')).MailToolbarTagSelect,
);
