import type { CalendarNotifyEvent } from 'corvane-request-routes';
import { useMemo, useState } from 'react';

/**
 * Reminders leave at the press, and not when the service has responded: by then, the user may be about to
 * press a button of the next one. If the request fails, they are back.
 */
export function useHiddenReminders(dueItems: readonly CalendarNotifyEvent[]) {
  const [hidden, setHidden] = useState<readonly (readonly string[])[]>([]);
  const notifyItems = useMemo(() => {
    const hiddenIds = new Set(hidden.flat());
    return dueItems.filter(({ id }) => !hiddenIds.has(id));
  }, [dueItems, hidden]);

  async function hideDuring(ids: readonly string[], request: () => Promise<void>) {
    setHidden((all) => [...all, ids]);
    try {
      await request();
    } finally {
      // The list has left out what was dismissed or snoozed by now, and a snoozed reminder has to return.
      setHidden((all) => all.filter((each) => each !== ids));
    }
  }
  return { notifyItems, hideDuring };
}

export type HideDuring = ReturnType<typeof useHiddenReminders>['hideDuring'];
