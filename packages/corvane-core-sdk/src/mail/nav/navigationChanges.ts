import type { NavigationFolder, NavigationTag } from 'corvane-request-routes';
import type {
  FolderChange,
  MailNavigationUpdatePayload,
  MailReadStatusUpdatePayload,
  TagChange,
} from '../../events/mailEvents.ts';

/** Every function here returns its input when it has nothing to change. */
export interface NavigationRecords {
  folders?: readonly NavigationFolder[];
  tags?: readonly NavigationTag[];
}

export interface NavigationIncrement {
  affectedFolders?: readonly FolderChange[];
  affectedTags?: readonly TagChange[];
  deleteFolderIds?: readonly string[];
  deleteTagIds?: readonly string[];
}

type NewMailMarks = NavigationRecords & { folderIdsWithNewMail: readonly string[] };

/** Replaces known items in place, appends new ones and then removes the deleted ones. */
export function mergeNavigationChanges<Item extends { id: string }>(
  items: readonly Item[] | undefined,
  updates: readonly Item[] = [],
  deletedIds: readonly string[] = [],
): readonly Item[] | undefined {
  if (updates.length === 0 && deletedIds.length === 0) return items;
  const byId = new Map([...(items ?? []), ...updates].map((item) => [item.id, item]));
  for (const id of deletedIds) byId.delete(id);
  return [...byId.values()];
}

/**
 * Refreshes and recounts send only some fields. These are laid over the known record, and cannot
 * introduce a record or bring back a deleted one.
 */
function applyChanges<Item extends { id: string; name: string }>(
  items: readonly Item[] | undefined,
  changes: readonly (Partial<Item> & { id: string })[] = [],
  deletedIds: readonly string[] = [],
): readonly Item[] | undefined {
  if (changes.length === 0 && deletedIds.length === 0) return items;
  const known = new Map(items?.map((item) => [item.id, item]));
  const updates = changes.flatMap((change) => {
    const item = known.get(change.id);
    if (!item) return change.name === undefined ? [] : [change as Item];
    const fields = Object.keys(change) as (keyof Item)[];
    return fields.some((field) => item[field] !== change[field]) ? [{ ...item, ...change }] : [];
  });
  const deletions = deletedIds.filter(
    (id) => known.has(id) || updates.some((item) => item.id === id),
  );
  return mergeNavigationChanges(items, updates, deletions);
}

export function applyIncrement<Value extends NavigationRecords>(
  value: Value,
  increment: NavigationIncrement,
): Value {
  const folders = applyChanges(value.folders, increment.affectedFolders, increment.deleteFolderIds);
  const tags = applyChanges(value.tags, increment.affectedTags, increment.deleteTagIds);
  return folders === value.folders && tags === value.tags ? value : { ...value, folders, tags };
}

export function applyReadCounts<Value extends NavigationRecords>(
  value: Value,
  { isRead, referFolderMailCountMap, referTagMailCountMap }: MailReadStatusUpdatePayload,
): Value {
  const recount = (
    items: readonly { id: string; unread: number }[] = [],
    counts: Readonly<Record<string, number>> = {},
  ) =>
    items.flatMap(({ id, unread }) => {
      const count = counts[id];
      return count ? [{ id, unread: isRead ? Math.max(unread - count, 0) : unread + count }] : [];
    });
  return applyIncrement(value, {
    affectedFolders: recount(value.folders, referFolderMailCountMap),
    affectedTags: recount(value.tags, referTagMailCountMap),
  });
}

export function applyNewMailMarks<Value extends NewMailMarks>(
  value: Value,
  { newMailFolderIds = [], clearedNewMailFolderIds = [] }: MailNavigationUpdatePayload,
): Value {
  const current = value.folderIdsWithNewMail;
  const kept = current.filter((id) => !clearedNewMailFolderIds.includes(id));
  const marked = new Set([...kept, ...newMailFolderIds]);
  const isSame = marked.size === current.length && current.every((id) => marked.has(id));
  return isSame ? value : { ...value, folderIdsWithNewMail: [...marked] };
}

/** A folder loses its new-mail mark when it disappears or its last unread mail is read. */
export function dropReadFoldersFromNewMail<Value extends NewMailMarks>(
  prevValue: NavigationRecords | undefined,
  nextValue: Value,
): Value {
  const { folders, folderIdsWithNewMail } = nextValue;
  if (!folders) return nextValue;
  const kept = folderIdsWithNewMail.filter((id) => {
    const before = prevValue?.folders?.find((folder) => folder.id === id);
    if (!before) return true;
    const after = folders.find((folder) => folder.id === id);
    return after !== undefined && !(before.unread > 0 && after.unread <= 0);
  });
  return kept.length === folderIdsWithNewMail.length
    ? nextValue
    : { ...nextValue, folderIdsWithNewMail: kept };
}
