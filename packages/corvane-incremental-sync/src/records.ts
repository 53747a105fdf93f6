import type { EitherResult } from 'corvane-err-utils';

/** A deleted folder carries only its id, type and action. */
export interface FolderItem {
  action: number;
  folderId: string;
  type: number;
  name?: string;
  parentId?: string;
  pop?: boolean;
  /** Not every service reports it. */
  total?: number;
  unread?: number;
  order?: number;
}

export interface FolderSyncResponse {
  folders?: FolderItem[];
  syncKey?: string;
  syncType?: number;
}

interface TagFields {
  id: string;
  name?: string;
  color?: string;
  mailUnread?: number;
  mailTotal?: number;
  aiDescription?: string;
  aiTagType?: string;
  sortOrder?: string;
}

type TagFlag = 'beebox' | 'pop' | 'ai' | 'aiTagInitialized';

export interface TagItem extends TagFields, Partial<Record<TagFlag, boolean>> {
  action: number;
}

/** One list of an items sync request: the tags, or the mail of one folder. */
export interface ItemsSyncEntry {
  folderId?: string;
  folderType: number;
  syncKey: string;
  windowSize?: number;
  /** Requests the mail older than this one instead of changes; empty for the newest mail. */
  oldestItemId?: string;
}

export interface ItemsSyncBlock<Item> {
  folderId?: string;
  folderType?: number;
  syncKey?: string;
  items?: Item[];
  more?: boolean;
  forceFullSync?: boolean;
  unreadCount?: number;
}

export interface ItemsSyncResponse<Item> {
  folders?: ItemsSyncBlock<Item>[];
}

export interface StorageFolder {
  id: string;
  type: number;
  name?: string;
  parentId?: string;
  pop?: 0 | 1;
  total?: number;
  unread?: number;
  order?: number;
}

export interface StorageTag extends TagFields, Partial<Record<TagFlag, 0 | 1>> {}

export interface StorageSyncItem<Data> {
  action: number;
  data: Data;
}

/** Synchronous, so that a whole merge fits into one database transaction. */
export interface DataStorage<Data> {
  add(data: Data): EitherResult<unknown>;
  update(data: Data): EitherResult<unknown>;
  delete(data: Data): EitherResult<unknown>;
  getAll(): EitherResult<Data[]>;
  deleteAll(): EitherResult<unknown>;
}

export interface SyncKeyStorage {
  /** Returns "" for a list that was never synchronised. */
  get(storageKey: string): EitherResult<string>;
  update(storageKey: string, syncKey: string): EitherResult<unknown>;
}
