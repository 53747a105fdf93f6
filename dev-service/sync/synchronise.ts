/*
 * Answers clients that ask what has changed in their folders, tags or mail. A sync key is turned
 * into a position in the mailbox's change log; without a usable position the client gets a full
 * list, otherwise the logged changes, joined with the present state of each object. The reply
 * carries the key for the next request. The log only says what was touched, so an object that
 * can't be found any more is reported as deleted.
 */
import { ChangeAction } from '../mailbox/ChangeLog.ts';
import { FolderType } from '../mailbox/folders.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import {
  toCoreMail,
  toFolderItem,
  toRemovedFolderItem,
  toTagItem,
} from '../wire/coreApiRecords.ts';
import { positionOf, toSyncKey } from './SyncKey.ts';

const { Add, Modify, Delete } = ChangeAction;
const SyncType = { Full: 0, Increment: 1 } as const;

/** The folder list's changes since a key, or the whole list; a folder whose mail changed has new counts. */
export function syncFolders(mailbox: Mailbox, syncKey: string) {
  const { changes, folders } = mailbox;
  const since = positionOf(mailbox, syncKey);
  const newKey = toSyncKey(mailbox, changes.position);
  if (since === undefined) {
    const items = folders.list().map((folder) => toFolderItem(folder, Add));
    return { folders: items, syncKey: newKey, syncType: SyncType.Full };
  }
  // Changed mail marks its folder as modified first; the folder's own entries come second and
  // overwrite that mark. In the other order, a new folder that also received mail would be
  // reported as modified instead of added.
  const actions = new Map(
    changes.since(since, 'mail').changes.map(({ folderId }) => [folderId, Modify as number]),
  );
  for (const { objectId, action } of changes.since(since, 'folder').changes) {
    actions.set(objectId, action);
  }
  const items = [...actions].map(([id, action]) => {
    const folder = folders.find(id);
    return folder
      ? toFolderItem(folder, action === Add ? Add : Modify)
      : toRemovedFolderItem(id, FolderType.CustomMailFolder, Delete);
  });
  return { folders: items, syncKey: newKey, syncType: SyncType.Increment };
}

/** The tag list's changes since a key, or the whole list. */
export function syncTags(mailbox: Mailbox, syncKey: string) {
  const { changes, tags } = mailbox;
  const since = positionOf(mailbox, syncKey);
  const block = {
    folderType: FolderType.Tag,
    syncKey: toSyncKey(mailbox, changes.position),
    more: false,
    forceFullSync: since === undefined,
  };
  if (since === undefined) {
    return { ...block, items: tags.list().map((tag) => toTagItem(tag, Add)) };
  }
  // Any change to mail may have changed the counts of any tag.
  const hasMailChanged = changes.since(since, 'mail', { limit: 1 }).changes.length > 0;
  // The folder's rule holds here too: the tags' own entries are applied after this blanket mark,
  // so that an added or deleted tag keeps its action.
  const actions = new Map<string, ChangeAction>(
    hasMailChanged ? tags.list().map(({ id }) => [id, Modify]) : [],
  );
  for (const { objectId, action } of changes.since(since, 'tag').changes) {
    actions.set(objectId, action);
  }
  const items = [...actions].map(([id, action]) => {
    const tag = tags.find(id);
    return tag ? toTagItem(tag, action) : { id, action: Delete };
  });
  return { ...block, items };
}

/** A client's request for one folder's mail. */
export interface MailSyncRequest {
  folderId: string;
  syncKey: string;
  windowSize: number;
  /**
   * If present, the request is for older mail, whatever its sync key says.
   */
  oldestItemId?: string;
}

/** A folder's newest mail, its changes since a key, or the mail before a given one. */
export function syncMails(mailbox: Mailbox, requested: MailSyncRequest) {
  const { folderId, syncKey, windowSize, oldestItemId: after } = requested;
  const { changes, folders, mails } = mailbox;
  const folder = folders.find(folderId);
  const since = positionOf(mailbox, syncKey);
  const block = { folderId, folderType: folder?.type, unreadCount: folder?.unread };

  if (after !== undefined || since === undefined) {
    // One mail more than the window is requested to learn whether others follow: with a window of
    // 50, finding 51 returns 50 and sets `more`.
    const found = mails.list(
      { folderId, after: after || undefined },
      { offset: 0, length: windowSize + 1 },
    );
    // A page of older mail hands the client's key back unchanged. A fresh key would skip the
    // changes that happened since the client's last sync, as this page doesn't contain them.
    return {
      ...block,
      items: found.slice(0, windowSize).map((mail) => ({ ...toCoreMail(mail), action: Add })),
      more: found.length > windowSize,
      syncKey: after === undefined ? toSyncKey(mailbox, changes.position) : syncKey,
      forceFullSync: after === undefined,
    };
  }
  const happened = changes.since(since, 'mail', { folderId, limit: windowSize });
  const items = happened.changes.map(({ objectId, action }) => {
    // A deletion is passed on without a lookup, because `find` goes by id alone and knows nothing
    // of the requested folder.
    const mail = action === Delete ? undefined : mails.find(objectId);
    return mail ? { ...toCoreMail(mail), action } : { itemId: objectId, action: Delete };
  });
  // The key follows the changes actually read, not the end of the log, so that a client told of
  // `more` continues where this window stopped.
  const newKey = toSyncKey(mailbox, happened.position);
  return { ...block, items, more: happened.hasMore, syncKey: newKey, forceFullSync: false };
}
