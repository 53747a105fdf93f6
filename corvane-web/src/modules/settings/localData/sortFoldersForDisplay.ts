/*
 * Turns a flat folder list into display order with depths. It sorts once, with the fixed folders
 * first and the rest by their order value, then groups by parent and places each folder ahead of
 * its children.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';

type Folder = { id: string; parentId?: string; order?: number };

const { inbox, draft, sentitems, deleted, spam } = SystemFolderIds;
const fixedIds: readonly string[] = [inbox, draft, sentitems, deleted, spam];

const position = ({ id }: Folder) =>
  fixedIds.includes(id) ? fixedIds.indexOf(id) : fixedIds.length;
/**
 * A folder without an order goes after those that have one.
 */
const order = (folder: Folder) => folder.order ?? Number.MAX_SAFE_INTEGER;

/** Each folder with its depth, parents first. No folder is lost, not even one in a cycle. */
export function sortFoldersForDisplay<Item extends Folder>(folders: readonly Item[]) {
  const sorted = folders.toSorted((a, b) => position(a) - position(b) || order(a) - order(b));
  const ids = new Set(folders.map(({ id }) => id));
  // A parent that isn't in the list counts as no parent, so its children become top-level folders.
  const children = Map.groupBy(sorted, ({ parentId = '' }) =>
    ids.has(parentId) ? parentId : null,
  );
  const placed = new Map<string, Item & { depth: number }>();

  function place(folder: Item, depth: number) {
    // Ends the recursion in a cycle and skips folders that an earlier pass has placed.
    if (placed.has(folder.id)) return;
    placed.set(folder.id, { ...folder, depth });
    for (const child of children.get(folder.id) ?? []) place(child, depth + 1);
  }
  // The second pass adds only what no top-level folder leads to. For loopA and loopB, loopA lands
  // at depth 0 and loopB below it at 1.
  for (const folder of [...(children.get(null) ?? []), ...sorted]) place(folder, 0);
  return [...placed.values()];
}
