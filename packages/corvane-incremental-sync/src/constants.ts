export const SyncAction = { Add: 1, Modify: 2, Delete: 3 } as const;

/** With "fullSync" the items replace the stored list; otherwise they are changes to it. */
export type ProcessType = 'incrementalSync' | 'fullSync';

export const FolderSyncType = { Increment: 1 } as const;

export const SyncKeyStorageKey = {
  FolderListSyncKeyStorageKey: 'folder_folder',
  MailTagListSyncKeyStorageKey: 'folder_tag',
} as const;

export const FolderType = {
  Inbox: 2,
  Drafts: 3,
  DeletedItems: 4,
  SentItems: 5,
  Spam: 6,
  CustomMailFolder: 12,
  Tag: 20,
} as const;

export const systemMailFolders: readonly number[] = [
  FolderType.Inbox,
  FolderType.Drafts,
  FolderType.DeletedItems,
  FolderType.SentItems,
  FolderType.Spam,
];

/** The folder ids of `systemMailFolders`, in the same order. */
export const systemMailFolderIds: readonly string[] = ['2', '5', '6', '1', '3'];

export const mailFolderTypes: readonly number[] = [
  FolderType.Inbox,
  FolderType.SentItems,
  FolderType.Drafts,
  FolderType.Spam,
  FolderType.DeletedItems,
  FolderType.CustomMailFolder,
];

export const DefaultWindowSize = 20;

export const isSystemMailFolder = (type: number): boolean => systemMailFolders.includes(type);

export const isMailFolder = (type: number): boolean => mailFolderTypes.includes(type);

export function getMailFolderType(folderId: string): number {
  return systemMailFolders[systemMailFolderIds.indexOf(folderId)] ?? FolderType.CustomMailFolder;
}
