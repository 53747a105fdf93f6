/** The ids of the folders that every mailbox has. */
export const SystemFolder = {
  Sent: '1',
  Inbox: '2',
  Spam: '3',
  Drafts: '5',
  Deleted: '6',
  /** Holds mail that waits to be sent; no client sees this folder. */
  Hidden: '8',
} as const;

/** The core API's numbers for the kinds of folders. */
export const FolderType = {
  Inbox: 2,
  Drafts: 3,
  DeletedItems: 4,
  SentItems: 5,
  Spam: 6,
  CustomMailFolder: 12,
  Tag: 20,
} as const;

/** Folders whose mail does not count when mail is gathered across folders. */
export const notEffectiveFolders = [
  SystemFolder.Deleted,
  SystemFolder.Spam,
  SystemFolder.Drafts,
] as const;

/** The folders of a new mailbox, in their order. */
export const systemFolders = [
  { id: SystemFolder.Inbox, name: 'Inbox', type: FolderType.Inbox },
  { id: SystemFolder.Drafts, name: 'Drafts', type: FolderType.Drafts },
  { id: SystemFolder.Sent, name: 'Sent', type: FolderType.SentItems },
  { id: SystemFolder.Spam, name: 'Spam', type: FolderType.Spam },
  { id: SystemFolder.Deleted, name: 'Deleted', type: FolderType.DeletedItems },
] as const;
