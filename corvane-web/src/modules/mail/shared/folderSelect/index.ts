import { lazyPanel } from '../lazyPanel.tsx';

export { type FolderChoice, SelectAllFoldersOptionId } from './folderChoice.ts';
export * from './GenericFolderSelectInput.tsx';
export type { FolderCreation, MailFolderSelectProps } from './MailFolderSelect.tsx';
export type { PSTFolderSelectProps } from './PSTFolderSelect.tsx';

export const MailFolderSelect = lazyPanel(
  async () => (await import('./MailFolderSelect.tsx')).MailFolderSelect,
);

export const PSTFolderSelect = lazyPanel(
  async () => (await import('./PSTFolderSelect.tsx')).PSTFolderSelect,
);

export const MailFolderSelectWithBoxes = lazyPanel(
  async () => (await import('./MailFolderSelectWithBoxes.tsx')).MailFolderSelectWithBoxes,
);
