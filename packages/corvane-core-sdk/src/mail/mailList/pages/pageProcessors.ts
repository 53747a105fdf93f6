/*
 * Edits paged lists without mutating them: read state, tags, reply status and removals. Field
 * updates go through `updateItemsInPages` and removals through `processRemoveByIdsForPages`; both
 * end in `mapPages`, which derives `hasChanges` by comparing page identities. Callbacks therefore
 * signal "no change" by returning the same item, and a change by returning a new one. An item
 * modified in place would go unnoticed. Pages without a changed row are shared between input and
 * result.
 */
import type { MailReplyForwardStatus } from 'corvane-interface';
import type { Pages, ProcessedPages } from './types.ts';

/** Adds, removes and sorts tags. Returns `originTagList` itself when that changes nothing. */
export function updateTagList({
  originTagList,
  tagAdd,
  tagRemove,
}: {
  originTagList: string[] | undefined;
  tagAdd: readonly string[];
  tagRemove: readonly string[];
}): string[] {
  // Additions go in before removals, so a tag named in both lists ends up absent.
  const tags = new Set([...(originTagList ?? []), ...tagAdd]);
  for (const tag of tagRemove) tags.delete(tag);
  const sorted = [...tags].sort();
  // The comparison is by position, so an unsorted or repeating list counts as a change: ['C', 'A']
  // comes back as a new ['A', 'C']. A missing list also yields a new array, even an empty one.
  return originTagList && isSameTagList(originTagList, sorted) ? originTagList : sorted;
}

export function isSameTagList(first: readonly string[], second: readonly string[]): boolean {
  return first.length === second.length && first.every((tag, index) => tag === second[index]);
}

/** Applies `update` to the items with the given ids, copying only the pages in which one changes. */
export function updateItemsInPages<Item>(
  pages: Pages<Item>,
  ids: readonly string[],
  getId: (item: Item) => string,
  update: (item: Item) => Item,
): ProcessedPages<Item> {
  if (ids.length === 0) return { pages, hasChanges: false };
  const isWanted = matchAny(ids);
  return mapPages(pages, (page) => {
    let copy: Item[] | undefined;
    for (let index = 0; index < page.length; index++) {
      const item = page[index] as Item;
      const updated = isWanted(getId(item)) ? update(item) : item;
      if (updated === item) continue;
      // The page is copied at its first changed item, and later changes in that page reuse the
      // copy. Without any, `copy` stays undefined and the page itself is returned.
      copy ??= page.slice();
      copy[index] = updated;
    }
    return copy ?? page;
  });
}

export function processReadStatusUpdateForPages<Item>(params: {
  pages: Pages<Item>;
  mailIds: readonly string[];
  isRead: boolean;
  getMailId: (item: Item) => string;
  getIsRead: (item: Item) => boolean | undefined;
  setIsRead: (item: Item, isRead: boolean) => Item;
}): ProcessedPages<Item> {
  const { pages, mailIds, isRead, getMailId, getIsRead, setIsRead } = params;
  // An undefined read state equals neither true nor false, so such an item is set too.
  return updateItemsInPages(pages, mailIds, getMailId, (item) =>
    getIsRead(item) === isRead ? item : setIsRead(item, isRead),
  );
}

export function processTagUpdateForPages<Item>(params: {
  pages: Pages<Item>;
  ids: readonly string[];
  tagAdd?: readonly string[];
  tagRemove?: readonly string[];
  getId: (item: Item) => string;
  getTagList: (item: Item) => string[] | undefined;
  setTagList: (item: Item, tagList: string[]) => Item;
}): ProcessedPages<Item> {
  const { pages, ids, tagAdd = [], tagRemove = [], getId, getTagList, setTagList } = params;
  if (tagAdd.length === 0 && tagRemove.length === 0) return { pages, hasChanges: false };
  return updateItemsInPages(pages, ids, getId, (item) => {
    const originTagList = getTagList(item);
    const tagList = updateTagList({ originTagList, tagAdd, tagRemove });
    return tagList === originTagList ? item : setTagList(item, tagList);
  });
}

/** Changes only the first occurrence of the mail, which is the one that a joined list shows. */
export function processReplyForwardStatusUpdateForPages<
  Item extends { status?: MailReplyForwardStatus },
>(params: {
  pages: Pages<Item>;
  mailId: string;
  newStatus: MailReplyForwardStatus;
  getMailId: (item: Item) => string;
}): ProcessedPages<Item> {
  const { pages, mailId, newStatus, getMailId } = params;
  // Counts matches across all pages, in page order. It rises before the status is compared, so
  // later copies stay untouched even when the first one already has `newStatus`.
  let occurrences = 0;
  return updateItemsInPages(pages, [mailId], getMailId, (item) =>
    occurrences++ > 0 || item.status === newStatus ? item : { ...item, status: newStatus },
  );
}

/** With `checkOnly`, removes nothing and reports in `hasAffectedItems` whether it would have. */
export function processRemoveByIdsForPages<Item>(params: {
  pages: Pages<Item>;
  ids: readonly string[];
  getMailId: (item: Item) => string;
  checkOnly?: boolean;
}): ProcessedPages<Item> & { hasAffectedItems?: boolean } {
  const { pages, ids, getMailId, checkOnly = false } = params;
  if (ids.length === 0) return { pages, hasChanges: false, hasAffectedItems: false };
  const isWanted = matchAny(ids);
  const isRemoved = (item: Item) => isWanted(getMailId(item));
  if (checkOnly) {
    return {
      pages,
      hasChanges: false,
      hasAffectedItems: pages.some((page) => page.some(isRemoved)),
    };
  }
  // A page that loses all its rows stays as an empty array, so the pages after it keep their
  // indexes. `hasAffectedItems` is absent here; `hasChanges` gives the answer instead.
  return mapPages(pages, (page) =>
    page.some(isRemoved) ? page.filter((item) => !isRemoved(item)) : page,
  );
}

export function pagesContainIds<Item>(
  pages: Pages<Item>,
  ids: readonly string[],
  getMailId: (item: Item) => string,
): boolean {
  const checked = processRemoveByIdsForPages({ pages, ids, getMailId, checkOnly: true });
  return checked.hasAffectedItems === true;
}

/**
 * Builds the set once, so that testing a row does not scan the whole id list.
 */
function matchAny(ids: readonly string[]): (id: string) => boolean {
  const wanted = new Set(ids);
  return (id) => wanted.has(id);
}

function mapPages<Item>(
  pages: Pages<Item>,
  change: (page: readonly Item[]) => readonly Item[],
): ProcessedPages<Item> {
  const changed = pages.map(change);
  // `map` always creates a new outer array, so only the pages inside can show whether anything
  // changed.
  const hasChanges = changed.some((page, index) => page !== pages[index]);
  return { pages: hasChanges ? changed : pages, hasChanges };
}
