import type { CalendarNotifyEventListValue } from 'corvane-core-sdk';
import { useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

const recheckIntervalMs = 60_000;
const loading: CalendarNotifyEventListValue = { calendarEvents: [], isLoading: true };

/** The reminders that are due and whose events have not ended, earliest start first. */
export function useCalendarNotifyEventList() {
  const { calendarSDK } = useCoreSDK();
  const [notifyItems, setNotifyItems] = useState(loading);

  useEffect(() => {
    const model = calendarSDK.getCalendarNotifyEventListRM();
    function update() {
      const now = Date.now();
      const calendarEvents = model.value.calendarEvents
        .filter(({ notifyTime, end }) => notifyTime !== undefined && notifyTime <= now && end > now)
        .sort((a, b) => a.start - b.start);
      setNotifyItems({ ...model.value, calendarEvents });
    }
    update();
    const unsubscribe = model.onUpdate(update);
    const timer = setInterval(update, recheckIntervalMs);
    return () => {
      unsubscribe();
      clearInterval(timer);
    };
  }, [calendarSDK]);

  return { notifyItems };
}
