import type { CountedFolder } from '../mailbox/FolderStore.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';

/** The folder of an id; one that has gone refuses the request. */
export function findFolder({ folders }: Mailbox, folderId: string): CountedFolder {
  const folder = folders.find(folderId);
  if (!folder) throw new ServiceRefusal('folder.notFound', 'This folder is gone.');
  return folder;
}

/** The same check without counting the folder's mail. */
export function requireFolder({ folders }: Mailbox, folderId: string): void {
  if (!folders.has(folderId)) throw new ServiceRefusal('folder.notFound', 'This folder is gone.');
}
