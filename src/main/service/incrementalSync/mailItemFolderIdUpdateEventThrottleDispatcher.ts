/** The mails that moved to each folder; mails that are gone come last, without a folder. */
export type FolderIdChangeSet = { folderId?: string; itemIds: string[] }[];

export function itemToFolderIdMapToChangeSet(
  folderIds: ReadonlyMap<string, string | undefined>,
): FolderIdChangeSet {
  return [...Map.groupBy(folderIds.keys(), (itemId) => folderIds.get(itemId))]
    .map(([folderId, itemIds]) => ({ folderId, itemIds }))
    .sort((a, b) => Number(a.folderId === undefined) - Number(b.folderId === undefined));
}

/** Batches moves of mails for `waitMs` from the first one; the last move of a mail wins. */
export function mailItemFolderIdUpdateEventThrottleDispatcher({
  onUpdate,
  waitMs,
}: {
  onUpdate(changeSet: FolderIdChangeSet): void;
  waitMs: number;
}) {
  let folderIds = new Map<string, string | undefined>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function flush(): void {
    const changeSet = itemToFolderIdMapToChangeSet(folderIds);
    // Reset first: `onUpdate` may feed the next batch.
    timer = undefined;
    folderIds = new Map();
    onUpdate(changeSet);
  }

  return {
    feed({ itemId, folderId }: { itemId: string; folderId?: string }): void {
      folderIds.set(itemId, folderId);
      timer ??= setTimeout(flush, waitMs);
    },
    /** What was already fed goes out with the next batch. */
    stop(): void {
      clearTimeout(timer);
      timer = undefined;
    },
  };
}
