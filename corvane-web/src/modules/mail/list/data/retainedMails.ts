import { updateTagList } from 'corvane-core-sdk';
import type { CoreSDK } from '#web/hooks/index.ts';
import { isMailRow, type ListItem, type MailRowData } from './listItems.ts';

type Change = (mails: readonly MailRowData[]) => readonly MailRowData[];

/**
 * Reading a mail takes it out of a list of unread mail. This collects such rows, and keeps them
 * current, so that the list can leave them in their places. Returns an unsubscribe function.
 */
export function collectReadMails(
  eventBus: CoreSDK['eventBus'],
  getListed: () => readonly ListItem[],
  update: (change: Change) => void,
): () => void {
  const drop = (field: 'id' | 'mailId', ids: readonly string[] = []) =>
    ids.length > 0 && update((mails) => mails.filter((mail) => !ids.includes(mail[field])));
  return eventBus.subscribe({
    MailReadStatusUpdate({ mailIds, isRead }) {
      const ids = new Set(mailIds);
      const changed = getListed()
        .filter(isMailRow)
        .filter(({ mailId }) => ids.has(mailId));
      if (changed.length === 0) return;
      update((mails) => [
        ...mails.filter(({ mailId }) => !ids.has(mailId)),
        ...changed.map((mail) => ({ ...mail, read: isRead })),
      ]);
    },
    MailFolderIdUpdate: ({ ids }) => drop('mailId', ids),
    MailIncrementUpdate: ({ removedStableIds }) => drop('id', removedStableIds),
    MailTagUpdate: ({ ids, tagAdd, tagRemove }) =>
      update((mails) =>
        mails.map((mail) => {
          if (!ids.includes(mail.mailId)) return mail;
          const tagList = updateTagList({ originTagList: mail.tagList, tagAdd, tagRemove });
          return { ...mail, tagList };
        }),
      ),
  });
}

/** Adds what `items` has lost since `before` and `keep` returns, beside its neighbours of then. */
export function putBack<Item>(
  items: readonly Item[],
  before: readonly Item[],
  getKey: (item: Item) => string,
  keep: (item: Item) => Item | undefined,
): Item[] {
  const listedKeys = new Set(items.map(getKey));
  const kept = new Map<string, Item[]>();
  let previousKey: string | undefined;
  let pending: Item[] = [];
  for (const item of before) {
    const key = getKey(item);
    if (listedKeys.has(key)) {
      kept.set(key, pending);
      pending = [];
      previousKey = key;
    } else {
      const row = keep(item);
      if (row) pending.push(row);
    }
  }
  const joined = items.flatMap((item) => {
    const key = getKey(item);
    return [...(kept.get(key) ?? []), item, ...(key === previousKey ? pending : [])];
  });
  return previousKey === undefined ? [...joined, ...pending] : joined;
}
