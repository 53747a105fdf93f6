import { updateTagList } from 'corvane-core-sdk';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { getItemId, isMailRow, type ListItem, type MailRowData } from './listItems.ts';

/**
 * Reading a mail takes it out of a list of unread mail. This keeps such rows in their places until
 * the user leaves the list or calls `release`, so that nothing moves while they work through it.
 * `list` identifies the list; without it, nothing is kept.
 */
export function useRetainedMails(items: readonly ListItem[], list: object | undefined) {
  const { eventBus } = useCoreSDK();
  const [retained, setRetained] = useState<readonly MailRowData[]>([]);
  const [retainedFor, setRetainedFor] = useState(list);
  if (retainedFor !== list) {
    setRetainedFor(list);
    setRetained([]);
  }

  const merged = useMemo(() => {
    if (retained.length === 0) return items;
    const listedIds = new Set(items.map(getItemId));
    const rows = [...items];
    for (const mail of retained.filter(({ mailId }) => !listedIds.has(mailId))) {
      const index = rows.findIndex(({ timestamp }) => timestamp <= mail.timestamp);
      rows.splice(index < 0 ? rows.length : index, 0, mail);
    }
    return rows;
  }, [items, retained]);

  const retain = useEffectEvent((mailIds: ReadonlySet<string>, read: boolean) => {
    const changed = merged.filter(isMailRow).filter(({ mailId }) => mailIds.has(mailId));
    if (changed.length === 0) return;
    setRetained((mails) => [
      ...mails.filter(({ mailId }) => !mailIds.has(mailId)),
      ...changed.map((mail) => ({ ...mail, read })),
    ]);
  });

  useEffect(() => {
    if (!list) return;
    const drop = (field: 'id' | 'mailId', ids: readonly string[] = []) =>
      ids.length > 0 && setRetained((mails) => mails.filter((mail) => !ids.includes(mail[field])));
    return eventBus.subscribe({
      MailReadStatusUpdate: ({ mailIds, isRead }) => retain(new Set(mailIds), isRead),
      MailFolderIdUpdate: ({ ids }) => drop('mailId', ids),
      MailIncrementUpdate: ({ removedStableIds }) => drop('id', removedStableIds),
      MailTagUpdate: ({ ids, tagAdd, tagRemove }) =>
        setRetained((mails) =>
          mails.map((mail) => {
            if (!ids.includes(mail.mailId)) return mail;
            const tagList = updateTagList({ originTagList: mail.tagList, tagAdd, tagRemove });
            return { ...mail, tagList };
          }),
        ),
    });
  }, [eventBus, list]);

  return { items: merged, release: () => setRetained([]) };
}
