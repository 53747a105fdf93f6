/*
 * Converts folders and tags between their database records and the shapes used in navigation
 * requests. Records hold flags as 1 or 0 and may lack fields; the request shapes get booleans and
 * defaults instead. The static tags pass through the same tag converter, so they have the same
 * fields as stored ones.
 */
import { SystemFlagIds, SystemTagIds } from 'corvane-core-sdk/constants';
import {
  FolderType,
  isSystemMailFolder,
  type StorageFolder,
  type StorageTag,
} from 'corvane-incremental-sync';
import type { NavigationFolder, NavigationTag } from 'corvane-request-routes';

export type MailFolder = NavigationFolder & { orderType: string; order?: number };
export type ITag = NavigationTag & { alias: boolean; encName: string; business?: boolean };

export function convertStorageFolderToMailFolder(folder: StorageFolder): MailFolder {
  const { id, type, order, name = '', parentId = '', total = 0, unread = 0 } = folder;
  return {
    id,
    name,
    parentId,
    order,
    total,
    unread,
    system: isSystemMailFolder(type),
    notify: type === FolderType.Inbox || type === FolderType.CustomMailFolder,
    orderType: '1',
    pop: folder.pop === 1,
  };
}

export function converCustomMailFolderToStroageFolder(
  folder: NavigationFolder & { order?: number },
): StorageFolder {
  const { id, name, parentId, total, unread, order } = folder;
  // The type is fixed here and not read from the folder, so whatever is passed in is stored as a
  // custom folder.
  const type = FolderType.CustomMailFolder;
  return { id, name, parentId, total, unread, order, type, pop: folder.pop ? 1 : 0 };
}

export function convertStorageTagToITag(tag: StorageTag): ITag {
  const { id, name = '', color = '', aiDescription, aiTagType, sortOrder } = tag;
  // Only 1 counts as true, and missing counts become 0. A record with just an id and a name, as
  // the static tags use, is therefore enough.
  return {
    id,
    name,
    color,
    aiDescription,
    aiTagType,
    sortOrder,
    alias: false,
    encName: '',
    system: false,
    total: tag.mailTotal ?? 0,
    unread: tag.mailUnread ?? 0,
    beebox: tag.beebox === 1,
    pop: tag.pop === 1,
    ai: tag.ai === 1,
    aiTagInitialized: tag.aiTagInitialized === 1,
  };
}

/** The flags and tags of every mailbox, which the tag synchronisation does not list. */
export const staticTags: readonly ITag[] = [
  SystemFlagIds.followUp,
  SystemFlagIds.complete,
  SystemFlagIds.star,
  SystemTagIds.important,
].map((id) => ({
  ...convertStorageTagToITag({ id, name: id }),
  encName: id,
  system: true,
  business: true,
}));
