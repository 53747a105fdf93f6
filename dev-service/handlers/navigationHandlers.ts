import { z } from 'zod';
import type { CountedFolder } from '../mailbox/FolderStore.ts';
import { FolderType, SystemFolder, systemFolders } from '../mailbox/folders.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toNavigationFolder, toNavigationTag } from '../wire/webMailRecords.ts';
import { describeIncrement } from './describeIncrement.ts';
import { findFolder } from './findFolder.ts';
import { type Call, flag, type Handlers, handler, jsonText } from './Handler.ts';

const name = z.string().trim().min(1).max(100);
const defaultTagColor = '#7f8c8d';
const quotaBytes = 50 * 1024 ** 3;
const shortcutRecord = 'navigationShortcuts';

/** Folders, tags and favourites, and the refresh that keeps them current. */
export const navigationHandlers: Handlers = {
  NavigateGetMailNavData: handler(
    { queryFolder: flag.default(false), queryTag: flag.default(false) },
    ({ queryFolder, queryTag }, { mailbox }) => ({
      folders: queryFolder ? mailbox.folders.list().map(toNavigationFolder) : undefined,
      tags: queryTag ? mailbox.tags.list().map(toNavigationTag) : undefined,
    }),
  ),

  NavigateGetTimerRefreshData: handler(
    { incrementId: z.coerce.number().optional(), forceRefreshQuota: flag.default(false) },
    ({ incrementId, forceRefreshQuota }, { mailbox }) => ({
      incrementId: mailbox.changes.position,
      nextRefreshTime: 120_000,
      mailIncrements: incrementId === undefined ? {} : describeIncrement(mailbox, incrementId),
      mailboxQuota: forceRefreshQuota
        ? { totalStorage: quotaBytes, usedStorage: mailbox.mails.totalSize() }
        : undefined,
    }),
  ),

  NavigateCreateFolder: handler(
    { name, parentId: z.string().default('') },
    (parameters, { mailbox }) => {
      if (parameters.parentId !== '') findFolder(mailbox, parameters.parentId);
      return {
        folder: toNavigationFolder(mailbox.folders.create(parameters.name, parameters.parentId)),
      };
    },
  ),

  NavigateRenameFolder: handler({ name, folderId: z.string() }, (parameters, { mailbox }) => {
    mailbox.folders.change(findCustomFolder(mailbox, parameters.folderId), {
      name: parameters.name,
    });
    return { folders: [toNavigationFolder(findFolder(mailbox, parameters.folderId))] };
  }),

  NavigateRemoveFolder: handler({ folderId: z.string() }, ({ folderId }, { mailbox }) => {
    removeFolder(mailbox, findCustomFolder(mailbox, folderId));
    return {};
  }),

  NavigateClearFolder: handler({ folderId: z.string() }, ({ folderId }, { mailbox: { mails } }) => {
    const chosen = mails.list({ folderId });
    if (folderId === SystemFolder.Deleted || folderId === SystemFolder.Spam) mails.remove(chosen);
    else mails.move(chosen, SystemFolder.Deleted);
    return {};
  }),

  NavigateChangeFolderOrder: handler(
    {
      folderId: z.string(),
      parentId: z.string().default(''),
      /** The folder that stands in front of it afterwards; none at the beginning. */
      previousId: z.string().optional(),
    },
    ({ folderId, parentId, previousId }, { mailbox }) => {
      const folder = findCustomFolder(mailbox, folderId);
      const siblings = childrenOf(mailbox, parentId).filter(({ id }) => id !== folderId);
      const place = siblings.findIndex(({ id }) => id === previousId) + 1;
      return { folders: arrange(mailbox, siblings.toSpliced(place, 0, { ...folder, parentId })) };
    },
  ),

  NavigateSortFolders: handler(
    { parentId: z.string().default(''), isByName: flag.default(true), isAsc: flag.default(true) },
    ({ parentId, isByName, isAsc }, { mailbox }) => {
      const sorted = childrenOf(mailbox, parentId).sort((a, b) =>
        isByName ? a.name.localeCompare(b.name) : Number(a.id) - Number(b.id),
      );
      return { folders: arrange(mailbox, isAsc ? sorted : sorted.reverse()) };
    },
  ),

  NavigateCreateTag: handler(
    { name, color: z.string().default(defaultTagColor) },
    (parameters, { mailbox }) => ({
      tag: toNavigationTag(mailbox.tags.create(parameters.name, parameters.color)),
    }),
  ),

  NavigateRenameTag: handler({ tagId: z.string(), name }, changeTag),
  NavigateChangeTagColor: handler({ tagId: z.string(), color: z.string() }, changeTag),
  NavigateUpdateTag: handler(
    { tagId: z.string(), name: name.optional(), color: z.string().optional() },
    changeTag,
  ),

  NavigateRemoveTag: handler({ tagId: z.string() }, ({ tagId }, { mailbox: { mails, tags } }) => {
    mails.mark(mails.list({ tagId }), { removeTagIds: [tagId] });
    tags.remove(tagId);
    return {};
  }),

  NavigateGetShortcutList: handler({}, (_, { mailbox }) => {
    const shortcuts = mailbox.records.read(shortcutRecord);
    return { dataMap: shortcuts === undefined ? {} : { go_mail: shortcuts } };
  }),

  NavigateSaveShortcutList: handler(
    { shortcuts: jsonText(z.array(z.record(z.string(), z.unknown()))) },
    ({ shortcuts }, { mailbox }) => {
      mailbox.records.write(shortcutRecord, shortcuts);
      return {};
    },
  ),
};

function findCustomFolder(mailbox: Mailbox, folderId: string): CountedFolder {
  const folder = findFolder(mailbox, folderId);
  if (folder.type === FolderType.CustomMailFolder) return folder;
  throw new ServiceRefusal('folder.system', `The folder “${folder.name}” cannot be changed.`);
}

function childrenOf({ folders }: Mailbox, parentId: string): CountedFolder[] {
  return folders
    .list()
    .filter((folder) => folder.parentId === parentId)
    .filter(({ type }) => type === FolderType.CustomMailFolder);
}

/** Puts the folders of one level into the given order, behind the system folders. */
function arrange(mailbox: Mailbox, ordered: CountedFolder[]) {
  for (const [index, folder] of ordered.entries()) {
    const position = systemFolders.length + index;
    mailbox.folders.change(folder, { position, parentId: folder.parentId });
  }
  return ordered.map(({ id }) => toNavigationFolder(findFolder(mailbox, id)));
}

/** Removes a folder with the folders below it; their mail goes to the deleted mail. */
function removeFolder(mailbox: Mailbox, { id: folderId }: CountedFolder): void {
  for (const child of childrenOf(mailbox, folderId)) removeFolder(mailbox, child);
  mailbox.mails.move(mailbox.mails.list({ folderId }), SystemFolder.Deleted);
  mailbox.folders.remove(folderId);
}

function changeTag(
  { tagId, ...changes }: { tagId: string; name?: string; color?: string },
  { mailbox }: Call,
) {
  const tag = mailbox.tags.find(tagId);
  if (!tag) throw new ServiceRefusal('tag.notFound', 'This tag is gone.');
  mailbox.tags.change(tag, changes);
  return {};
}
