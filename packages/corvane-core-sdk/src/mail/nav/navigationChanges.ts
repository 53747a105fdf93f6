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

/**
 * The position of each id. A list that only replaces items of another shares its positions, so that
 * the many changes during a synchronisation don't each go through all folders.
 */
const positionsByList = new WeakMap<object, ReadonlyMap<string, number>>();

function getPositions(items: readonly { id: string }[]): ReadonlyMap<string, number> {
  const positions =
    positionsByList.get(items) ?? new Map(items.map(({ id }, position) => [id, position]));
  positionsByList.set(items, positions);
  return positions;
}

/**
 * Replaces known items in place, appends new ones and then removes the deleted ones. Refreshes and
 * recounts send only some fields. These are laid over the known record, and cannot introduce a
 * record or bring back a deleted one.
 */
function applyChanges<Item extends { id: string; name: string }>(
  items: readonly Item[] | undefined,
  changes: readonly (Partial<Item> & { id: string })[] = [],
  deletedIds: readonly string[] = [],
): readonly Item[] | undefined {
  if (changes.length === 0 && deletedIds.length === 0) return items;
  const known = items ?? [];
  const positions = getPositions(known);
  const replaced = new Map<number, Item>();
  const added = new Map<string, Item>();
  for (const change of changes) {
    const position = positions.get(change.id) ?? -1;
    const item = known[position];
    const fields = Object.keys(change) as (keyof Item)[];
    if (!item) {
      if (change.name !== undefined) added.set(change.id, change as Item);
    } else if (fields.some((field) => item[field] !== change[field])) {
      replaced.set(position, { ...item, ...change });
    }
  }
  for (const id of deletedIds) added.delete(id);
  const isAnyDeleted = deletedIds.some((id) => positions.has(id));
  if (replaced.size === 0 && added.size === 0 && !isAnyDeleted) return items;

  const next = [...known];
  for (const [position, item] of replaced) next[position] = item;
  if (added.size === 0 && !isAnyDeleted) {
    positionsByList.set(next, positions);
    return next;
  }
  const deleted = new Set(deletedIds);
  return [...next.filter(({ id }) => !deleted.has(id)), ...added.values()];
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

/**
 * The service's counts can include marks whose response is still on its way, and which must not count twice.
 * Returns what is left of these marks after a change of its counts.
 */
export function takeOffCounted(
  marks: readonly MailReadStatusUpdatePayload[],
  before: NavigationRecords,
  after: NavigationRecords,
): readonly MailReadStatusUpdatePayload[] {
  const subtractFolders = createSubtraction(before.folders, after.folders);
  const subtractTags = createSubtraction(before.tags, after.tags);
  return marks.map((mark) => ({
    ...mark,
    referFolderMailCountMap: subtractFolders(mark.isRead, mark.referFolderMailCountMap),
    referTagMailCountMap: subtractTags(mark.isRead, mark.referTagMailCountMap),
  }));
}

function createSubtraction(
  before: readonly { id: string; unread: number }[] = [],
  after: readonly { id: string; unread: number }[] = [],
) {
  const changes = new Map<string, number>();
  const unreadIn = (items: typeof before, id: string) =>
    items[getPositions(items).get(id) ?? -1]?.unread ?? 0;
  return (isRead: boolean, counts: Readonly<Record<string, number>> = {}) =>
    Object.fromEntries(
      Object.entries(counts).map(([id, count]) => {
        const direction = isRead ? -1 : 1;
        const change = changes.get(id) ?? unreadIn(after, id) - unreadIn(before, id);
        const counted = Math.min(Math.max(change * direction, 0), count);
        changes.set(id, change - counted * direction);
        return [id, count - counted];
      }),
    );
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
