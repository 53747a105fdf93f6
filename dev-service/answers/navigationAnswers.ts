/*
 * Answers requests about folders, tags and shortcuts, which it reads and changes in the stores of
 * the caller's mailbox. Requests that rename, move or remove a folder first pass
 * findCustomFolder(), so system folders stay as they are. Moving and sorting both work out the
 * full order of one level and hand it to arrange(), which numbers the folders anew. The timer
 * refresh reports the current change position, which the client sends back to learn what came
 * after it.
 */
import { z } from 'zod';
import type { CountedFolder } from '../mailbox/FolderStore.ts';
import { FolderType, SystemFolder, systemFolders } from '../mailbox/folders.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toNavigationFolder, toNavigationTag } from '../wire/webMailRecords.ts';
import { type Answers, answer, type Call, flag, jsonText } from './Answer.ts';
import { describeIncrement } from './describeIncrement.ts';
import { findFolder } from './findFolder.ts';

/**
 * Trimmed before it is measured, so a name of nothing but spaces is refused.
 */
const name = z.string().trim().min(1).max(100);
const defaultTagColor = '#7f8c8d';
const quotaBytes = 50 * 1024 ** 3;
const shortcutRecord = 'navigationShortcuts';

/** Folders, tags and favourites, and the refresh that keeps them current. */
export const navigationAnswers: Answers = {
  NavigateGetMailNavData: answer(
    { queryFolder: flag.default(false), queryTag: flag.default(false) },
    ({ queryFolder, queryTag }, { mailbox }) => ({
      folders: queryFolder ? mailbox.folders.list().map(toNavigationFolder) : undefined,
      tags: queryTag ? mailbox.tags.list().map(toNavigationTag) : undefined,
    }),
  ),

  NavigateGetTimerRefreshData: answer(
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

  NavigateCreateFolder: answer({ name, parentId: z.string().default('') }, (asked, { mailbox }) => {
    // The folder itself is not used: the lookup is there to stop the request before anything is
    // created under a parent that cannot be found. An empty id means the top level.
    if (asked.parentId !== '') findFolder(mailbox, asked.parentId);
    return { folder: toNavigationFolder(mailbox.folders.create(asked.name, asked.parentId)) };
  }),

  NavigateRenameFolder: answer({ name, folderId: z.string() }, (asked, { mailbox }) => {
    mailbox.folders.change(findCustomFolder(mailbox, asked.folderId), { name: asked.name });
    // Looked up again, so that the answer shows the folder after the change.
    return { folders: [toNavigationFolder(findFolder(mailbox, asked.folderId))] };
  }),

  NavigateRemoveFolder: answer({ folderId: z.string() }, ({ folderId }, { mailbox }) => {
    removeFolder(mailbox, findCustomFolder(mailbox, folderId));
    return {};
  }),

  NavigateClearFolder: answer({ folderId: z.string() }, ({ folderId }, { mailbox: { mails } }) => {
    const chosen = mails.list({ folderId });
    // Mail in these two folders is removed; from any other folder it first goes to the deleted
    // mail.
    if (folderId === SystemFolder.Deleted || folderId === SystemFolder.Spam) mails.remove(chosen);
    else mails.move(chosen, SystemFolder.Deleted);
    return {};
  }),

  NavigateChangeFolderOrder: answer(
    {
      folderId: z.string(),
      parentId: z.string().default(''),
      /** The folder that stands in front of it afterwards; none at the beginning. */
      previousId: z.string().optional(),
    },
    ({ folderId, parentId, previousId }, { mailbox }) => {
      const folder = findCustomFolder(mailbox, folderId);
      // The folder is taken out first, so that its old place neither shifts the index nor lists it
      // twice.
      const siblings = childrenOf(mailbox, parentId).filter(({ id }) => id !== folderId);
      // With siblings A and C and previousId A, findIndex() gives 0 and the place is 1: A, moved
      // folder, C. A missing or unknown previousId gives -1 + 1 = 0, the beginning.
      const place = siblings.findIndex(({ id }) => id === previousId) + 1;
      return { folders: arrange(mailbox, siblings.toSpliced(place, 0, { ...folder, parentId })) };
    },
  ),

  NavigateSortFolders: answer(
    { parentId: z.string().default(''), isByName: flag.default(true), isAsc: flag.default(true) },
    ({ parentId, isByName, isAsc }, { mailbox }) => {
      // Ids are compared as numbers, since as text “10” would come before “9”. Sorting in place is
      // harmless here because childrenOf() returns a new array.
      const sorted = childrenOf(mailbox, parentId).sort((a, b) =>
        isByName ? a.name.localeCompare(b.name) : Number(a.id) - Number(b.id),
      );
      return { folders: arrange(mailbox, isAsc ? sorted : sorted.reverse()) };
    },
  ),

  NavigateCreateTag: answer(
    { name, color: z.string().default(defaultTagColor) },
    (asked, { mailbox }) => ({
      tag: toNavigationTag(mailbox.tags.create(asked.name, asked.color)),
    }),
  ),

  NavigateRenameTag: answer({ tagId: z.string(), name }, changeTag),
  NavigateChangeTagColor: answer({ tagId: z.string(), color: z.string() }, changeTag),
  NavigateUpdateTag: answer(
    { tagId: z.string(), name: name.optional(), color: z.string().optional() },
    changeTag,
  ),

  NavigateRemoveTag: answer({ tagId: z.string() }, ({ tagId }, { mailbox: { mails, tags } }) => {
    // The mails lose the tag before it is removed, or they would keep the id of a tag that is
    // gone.
    mails.mark(mails.list({ tagId }), { removeTagIds: [tagId] });
    tags.remove(tagId);
    return {};
  }),

  NavigateGetShortcutList: answer({}, (_, { mailbox }) => {
    const shortcuts = mailbox.records.read(shortcutRecord);
    // Without a saved list the map is empty, which differs from go_mail with an empty list.
    return { dataMap: shortcuts === undefined ? {} : { go_mail: shortcuts } };
  }),

  NavigateSaveShortcutList: answer(
    { shortcuts: jsonText(z.array(z.record(z.string(), z.unknown()))) },
    ({ shortcuts }, { mailbox }) => {
      mailbox.records.write(shortcutRecord, shortcuts);
      return {};
    },
  ),
};

/**
 * Finds a folder that users may change, and refuses system folders with a message that names them.
 * Call it before any write to a folder.
 */
function findCustomFolder(mailbox: Mailbox, folderId: string): CountedFolder {
  const folder = findFolder(mailbox, folderId);
  if (folder.type === FolderType.CustomMailFolder) return folder;
  throw new ServiceRefusal('folder.system', `The folder “${folder.name}” cannot be changed.`);
}

/**
 * Returns only direct children, in the order of the store's list. System folders are left out, so
 * arrange() never renumbers them.
 */
function childrenOf({ folders }: Mailbox, parentId: string): CountedFolder[] {
  return folders
    .list()
    .filter((folder) => folder.parentId === parentId)
    .filter(({ type }) => type === FolderType.CustomMailFolder);
}

/** Gives folders of one level their places in the given order, behind the system folders. */
function arrange(mailbox: Mailbox, ordered: CountedFolder[]) {
  for (const [index, folder] of ordered.entries()) {
    // Each level starts at the same number, so positions can be compared only between siblings.
    const position = systemFolders.length + index;
    // The parent is written too: a moved folder arrives here as a copy with its new parentId, and
    // this is where the move is stored.
    mailbox.folders.change(folder, { position, parentId: folder.parentId });
  }
  return ordered.map(({ id }) => toNavigationFolder(findFolder(mailbox, id)));
}

/** Removes a folder with the folders below it; their mail goes to the deleted mail. */
function removeFolder(mailbox: Mailbox, { id: folderId }: CountedFolder): void {
  // Goes down to the deepest folders first. Each call works on an array of its own, so removals do
  // not disturb the loop.
  for (const child of childrenOf(mailbox, folderId)) removeFolder(mailbox, child);
  // Has to come before the removal, so that no mail is left pointing to a missing folder.
  mailbox.mails.move(mailbox.mails.list({ folderId }), SystemFolder.Deleted);
  mailbox.folders.remove(folderId);
}

/**
 * Serves three request keys. The schema of each key decides what can change: z.object() drops
 * undeclared fields, so a rename cannot alter the color. What remains beside tagId is passed on as
 * the changes.
 */
function changeTag(
  { tagId, ...changes }: { tagId: string; name?: string; color?: string },
  { mailbox }: Call,
) {
  const tag = mailbox.tags.find(tagId);
  if (!tag) throw new ServiceRefusal('tag.notFound', 'This tag is gone.');
  mailbox.tags.change(tag, changes);
  return {};
}
