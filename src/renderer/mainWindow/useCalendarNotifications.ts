import { useEffect } from 'react';
import { useAccounts, useRemindersDisabled } from '#web/hooks/index.ts';
import { loadCalendarNotifications } from '#web/modules/calendar/index.ts';
import { norvo } from '../norvo.ts';

/** Runs the desktop reminders of all accounts, once the window has painted what matters first. */
export function useCalendarNotifications(): void {
  const accounts = useAccounts();
  const isDisabled = useRemindersDisabled();
  useEffect(() => {
    if (isDisabled) return undefined;
    let isStopped = false;
    let stop: (() => void) | undefined;
    async function start() {
      const { startCalendarNotifications } = await loadCalendarNotifications();
      if (isStopped) return;
      stop = startCalendarNotifications(accounts, (notification) =>
        norvo.notification.showCalendarNotification(notification),
      );
    }
    const timer = setTimeout(start, 1500);
    return () => {
      isStopped = true;
      clearTimeout(timer);
      stop?.();
    };
  }, [accounts, isDisabled]);
}
