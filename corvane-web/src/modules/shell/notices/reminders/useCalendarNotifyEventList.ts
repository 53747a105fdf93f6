import type { CalendarNotifyEventListValue } from 'corvane-core-sdk';
import { useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

/** Timers stand still while the computer sleeps, so no single one waits longer than this. */
const maxWaitMs = 60_000;
const loading: CalendarNotifyEventListValue = { calendarEvents: [], isLoading: true };

/** The reminders that are due and whose events have not ended, earliest start first. */
export function useCalendarNotifyEventList() {
  const { calendarSDK } = useCoreSDK();
  const [notifyItems, setNotifyItems] = useState(loading);

  useEffect(() => {
    const model = calendarSDK.getCalendarNotifyEventListRM();
    let timer: ReturnType<typeof setTimeout> | undefined;
    function update() {
      const now = Date.now();
      const calendarEvents = model.value.calendarEvents
        .filter(({ notifyTime, end }) => notifyTime !== undefined && notifyTime <= now && end > now)
        .sort((a, b) => a.start - b.start);
      setNotifyItems({ ...model.value, calendarEvents });
      const waits = model.value.calendarEvents.map(({ notifyTime = now }) => notifyTime - now);
      clearTimeout(timer);
      timer = setTimeout(update, Math.min(maxWaitMs, ...waits.filter((wait) => wait > 0)));
    }
    update();
    const unsubscribe = model.onUpdate(update);
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [calendarSDK]);

  return { notifyItems };
}
