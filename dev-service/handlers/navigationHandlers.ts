/*
 * Answers requests about a mailbox's folder tree, tags and saved shortcuts, plus the periodic poll
 * that reports what changed. Handlers that alter folders do their lookups and refusals before the
 * first write, so a refused request leaves the tree as it was. Moving and sorting both build the
 * complete new order of one level and hand it to `arrange`, which renumbers that level and reads
 * the folders back for the answer. An empty `parentId` stands for the top level throughout.
 */
import { z } from 'zod';
import type { CountedFolder } from '../mailbox/FolderStore.ts';
import { FolderType, SystemFolder, systemFolders } from '../mailbox/folders.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toNavigationFolder, toNavigationTag } from '../wire/webMailRecords.ts';
import { describeIncrement } from './describeIncrement.ts';
import { findFolder } from './findFolder.ts';
import { flag, type Handlers, handler, jsonText } from './Handler.ts';

/**
 * Trimming comes before the length checks, so a name of spaces alone becomes empty and is
 * rejected.
 */
const name = z.string().trim().min(1).max(100);
/**
 * 50 GiB, which is 53,687,091,200 bytes.
 */
const quotaBytes = 50 * 1024 ** 3;
const shortcutRecord = 'navigationShortcuts';
const shortcutList = z.array(
  z.object({
    type: z.enum(['folder', 'tag', 'unread']),
    objectId: z.string().optional(),
    always: z.boolean().optional(),
  }),
);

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
    ({ incrementId, forceRefreshQuota }, { mailbox }) => {
      // The position is handed back as `incrementId`, and the client's next poll starts from it. A
      // poll without an `incrementId` starts at the current position, so it sets a starting point
      // instead of asking for earlier changes.
      const { position } = mailbox.changes;
      const mailIncrements = describeIncrement(mailbox, incrementId ?? position);
      const { newStableIds, removedStableIds } = mailIncrements;
      // The total size is worked out when mail ids came or went, or when the client forces it;
      // otherwise the quota stays undefined.
      const hasNewSize = removedStableIds.length > 0 || Object.keys(newStableIds).length > 0;
      return {
        incrementId: position,
        nextRefreshTime: 120_000,
        mailIncrements,
        mailboxQuota:
          forceRefreshQuota || hasNewSize
            ? { totalStorage: quotaBytes, usedStorage: mailbox.mails.totalSize() }
            : undefined,
      };
    },
  ),

  NavigateCreateFolder: handler(
    { name, parentId: z.string().default('') },
    (parameters, { mailbox }) => {
      // The result is dropped: the lookup is there to stop the creation when the parent is
      // unknown. The top level has no folder to look up, hence the test for the empty string.
      if (parameters.parentId !== '') findFolder(mailbox, parameters.parentId);
      refuseTakenName(mailbox, parameters);
      return {
        folder: toNavigationFolder(mailbox.folders.create(parameters.name, parameters.parentId)),
      };
    },
  ),

  NavigateRenameFolder: handler({ name, folderId: z.string() }, (parameters, { mailbox }) => {
    const folder = findCustomFolder(mailbox, parameters.folderId);
    // The spread keeps the folder's own id and parent, so the check covers its present level and
    // ignores the folder itself. Renaming a folder to the name it already has therefore passes.
    refuseTakenName(mailbox, { ...folder, name: parameters.name });
    mailbox.folders.change(folder, { name: parameters.name });
    return { folders: [toNavigationFolder(findFolder(mailbox, parameters.folderId))] };
  }),

  NavigateRemoveFolder: handler({ folderId: z.string() }, ({ folderId }, { mailbox }) => {
    // `removeFolder` does not check the folder's type, so `findCustomFolder` has to come first.
    removeFolder(mailbox, findCustomFolder(mailbox, folderId).id);
    return {};
  }),

  NavigateClearFolder: handler({ folderId: z.string() }, ({ folderId }, { mailbox }) => {
    findFolder(mailbox, folderId);
    const { mails } = mailbox;
    const chosen = mails.list({ folderId });
    // Clearing the deleted or spam folder removes its mail for good, while any other folder's mail
    // moves to the deleted mail. Mail cleared from the inbox thus takes a second clearing, of the
    // deleted folder, to disappear.
    if (folderId === SystemFolder.Deleted || folderId === SystemFolder.Spam) mails.remove(chosen);
    else mails.move(chosen, SystemFolder.Deleted);
    return {};
  }),

  NavigateChangeFolderOrder: handler(
    {
      folderId: z.string(),
      parentId: z.string().default(''),
      nextSiblingId: z.string().optional(),
    },
    ({ folderId, parentId, nextSiblingId }, { mailbox }) => {
      const folder = findCustomFolder(mailbox, folderId);
      // Climbs from the new parent to the top level and refuses if it meets the moved folder. With
      // B inside A, moving A under B visits B, then A, and stops there; moving A into itself fails
      // on the first step. The loop ends because the stored tree has no cycles, which this check
      // upholds.
      for (let id = parentId; id !== ''; id = findFolder(mailbox, id).parentId) {
        if (id === folderId)
          throw new ServiceRefusal('folder.cycle', 'A folder cannot contain itself.');
      }
      // The name has to be free on the level the folder moves to, not the one it leaves.
      refuseTakenName(mailbox, { ...folder, parentId });
      // The moved folder is taken out first, so that a move within one level does not list it
      // twice.
      const siblings = childrenOf(mailbox, parentId).filter(({ id }) => id !== folderId);
      const next = siblings.findIndex(({ id }) => id === nextSiblingId);
      // A sibling id that is absent or belongs to another level puts the folder last. With
      // siblings A, B, C and B as the next sibling, the place is 1 and the result is A, moved
      // folder, B, C.
      const place = next === -1 ? siblings.length : next;
      return { folders: arrange(mailbox, siblings.toSpliced(place, 0, { ...folder, parentId })) };
    },
  ),

  NavigateSortFolders: handler(
    { parentId: z.string().default(''), isByName: flag.default(true), isAsc: flag.default(true) },
    ({ parentId, isByName, isAsc }, { mailbox }) => {
      // Ids are compared as numbers, because as text "10" would come before "9". Sorting in place
      // is harmless here, since `childrenOf` returns a newly filtered array.
      const sorted = childrenOf(mailbox, parentId).sort((a, b) =>
        isByName ? a.name.localeCompare(b.name) : Number(a.id) - Number(b.id),
      );
      return { folders: arrange(mailbox, isAsc ? sorted : sorted.reverse()) };
    },
  ),

  NavigateGetShortcutList: handler({}, (_, { mailbox }) => {
    // A mailbox without saved shortcuts gets an empty map. A stored value is parsed again on
    // reading, so one that no longer fits the list's shape throws.
    const shortcuts = mailbox.records.read(shortcutRecord);
    return { dataMap: shortcuts === undefined ? {} : { go_mail: shortcutList.parse(shortcuts) } };
  }),

  NavigateSaveShortcutList: handler(
    { shortcuts: jsonText(shortcutList), app: z.literal('go_mail') },
    ({ shortcuts }, { mailbox }) => {
      mailbox.records.write(shortcutRecord, shortcuts);
      return {};
    },
  ),
};

/**
 * Both conditions have to hold: a folder of the custom type with a nonzero `pop` is refused like a
 * system folder and is also left out of `childrenOf`.
 */
const isCustomFolder = ({ type, pop }: CountedFolder) =>
  type === FolderType.CustomMailFolder && pop === 0;

/**
 * Gate for renaming, moving and removing. Creating and clearing call `findFolder` directly, so
 * system folders can be parents and can be emptied.
 */
function findCustomFolder(mailbox: Mailbox, folderId: string): CountedFolder {
  const folder = findFolder(mailbox, folderId);
  if (isCustomFolder(folder)) return folder;
  throw new ServiceRefusal('folder.system', `The folder “${folder.name}” cannot be changed.`);
}

function childrenOf({ folders }: Mailbox, parentId: string): CountedFolder[] {
  return folders.list().filter((folder) => folder.parentId === parentId && isCustomFolder(folder));
}

/** Puts the folders of one level into the given order, behind the system folders. */
function arrange(mailbox: Mailbox, ordered: CountedFolder[]) {
  for (const [index, folder] of ordered.entries()) {
    // Positions start at the number of system folders: with n of them, the ordered folders get n,
    // n + 1 and so on. The parent is written in the same change, which is how a moved folder
    // reaches its new level.
    const position = systemFolders.length + index;
    mailbox.folders.change(folder, { position, parentId: folder.parentId });
  }
  // Read back after the loop, so the answer shows the stored positions.
  return ordered.map(({ id }) => toNavigationFolder(findFolder(mailbox, id)));
}

/** Removes a folder with the folders below it; their mail goes to the deleted mail. */
export function removeFolder(mailbox: Mailbox, folderId: string): void {
  // Works from the bottom up: subfolders go before their parent, and a folder's mail is moved out
  // before the folder itself is removed.
  for (const { id } of childrenOf(mailbox, folderId)) removeFolder(mailbox, id);
  mailbox.mails.move(mailbox.mails.list({ folderId }), SystemFolder.Deleted);
  mailbox.folders.remove(folderId);
}

function refuseTakenName(
  mailbox: Mailbox,
  folder: { id?: string; name: string; parentId: string },
): void {
  // Compares with every folder of the level, system folders included, and the match is
  // case-sensitive. A folder about to be created has no id, so any equal name refuses it.
  const siblings = mailbox.folders.list().filter(({ parentId }) => parentId === folder.parentId);
  if (siblings.some(({ id, name }) => name === folder.name && id !== folder.id)) {
    throw new ServiceRefusal(
      'folder.nameTaken',
      'A folder named “{0}” already exists.',
      folder.name,
    );
  }
}
