import type { CalendarNotifyEvent } from 'corvane-request-routes';
import { useEffect, useState } from 'react';
import { useAllCoreSdks } from '#web/hooks/index.ts';

/** Colleagues have the same event, so its id alone doesn't tell the reminders of two accounts apart. */
export type Reminder = CalendarNotifyEvent & { accountId: string };

/** Timers stand still while the computer sleeps, so no single one waits longer than this. */
const maxWaitMs = 60_000;

/** The reminders of all accounts that are due and whose events have not ended, earliest start first. */
export function useCalendarNotifyEventList(): readonly Reminder[] {
  const sdks = useAllCoreSdks();
  const [dueItems, setDueItems] = useState<readonly Reminder[]>([]);

  useEffect(() => {
    const lists = sdks.map(({ accountId, calendarSDK }) => ({
      accountId,
      model: calendarSDK.getCalendarNotifyEventListRM(),
    }));
    let timer: ReturnType<typeof setTimeout> | undefined;
    function update() {
      const now = Date.now();
      const reminders = lists.flatMap(({ accountId, model }) =>
        model.value.calendarEvents.map((event) => ({ ...event, accountId })),
      );
      const due = reminders
        .filter(({ notifyTime, end }) => notifyTime !== undefined && notifyTime <= now && end > now)
        .sort((a, b) => a.start - b.start);
      setDueItems(due);
      const waits = reminders.map(({ notifyTime = now }) => notifyTime - now);
      clearTimeout(timer);
      timer = setTimeout(update, Math.min(maxWaitMs, ...waits.filter((wait) => wait > 0)));
    }
    update();
    const subscriptions = lists.map(({ model }) => model.onUpdate(update));
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      clearTimeout(timer);
    };
  }, [sdks]);

  return dueItems;
}
