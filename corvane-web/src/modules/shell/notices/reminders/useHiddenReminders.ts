import { useMemo, useState } from 'react';
import type { Reminder } from './useCalendarNotifyEventList.ts';

/** Tells reminders apart. */
export const getReminderKey = ({ accountId, id }: Reminder) => `${accountId} ${id}`;

/**
 * Reminders leave at the press, and not when the service has responded: by then, the user may be about to
 * press a button of the next one. If the request fails, they are back.
 */
export function useHiddenReminders(dueItems: readonly Reminder[]) {
  const [hidden, setHidden] = useState<readonly (readonly Reminder[])[]>([]);
  const notifyItems = useMemo(() => {
    const hiddenKeys = new Set(hidden.flat().map(getReminderKey));
    return dueItems.filter((item) => !hiddenKeys.has(getReminderKey(item)));
  }, [dueItems, hidden]);

  async function hideDuring(items: readonly Reminder[], request: () => Promise<void>) {
    setHidden((all) => [...all, items]);
    try {
      await request();
    } finally {
      // The list has left out what was dismissed or snoozed by now, and a snoozed reminder has to return.
      setHidden((all) => all.filter((each) => each !== items));
    }
  }
  return { notifyItems, hideDuring };
}

export type HideDuring = ReturnType<typeof useHiddenReminders>['hideDuring'];
