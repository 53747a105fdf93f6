import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { getItemId, type ListItem, type MailRowData } from './listItems.ts';
import { collectReadMails } from './retainedMails.ts';

/**
 * Keeps the rows of mail that was read in their places in a list of unread mail until the user
 * leaves the list or calls `release`, so that nothing moves while they work through it.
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

  const getListed = useEffectEvent(() => merged);
  useEffect(
    () => (list ? collectReadMails(eventBus, () => getListed(), setRetained) : undefined),
    [eventBus, list],
  );

  return { items: merged, release: () => setRetained([]) };
}
