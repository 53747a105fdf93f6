import { getMailFolderIcon } from '../../navigation/navIcons.ts';

export function FolderIcon({ folderId }: { folderId: string }) {
  const Icon = getMailFolderIcon(folderId);
  return <Icon size={18} aria-hidden style={{ flex: 'none', opacity: 0.7 }} />;
}
