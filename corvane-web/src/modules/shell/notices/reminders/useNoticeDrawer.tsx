import { lazy, Suspense, useState } from 'react';
import type { Reminder } from './useCalendarNotifyEventList.ts';
import { useHiddenReminders } from './useHiddenReminders.ts';

const NoticeDrawer = lazy(async () => ({
  default: (await import('./NoticeDrawer.tsx')).NoticeDrawer,
}));

export function useNoticeDrawer(dueItems: readonly Reminder[]) {
  const [open, setOpen] = useState<boolean>();
  const reminders = useHiddenReminders(dueItems);
  return {
    isOpen: open ?? false,
    /** Without those that are being dismissed or snoozed. */
    notifyItems: reminders.notifyItems,
    showNotificationSidebar: (isOpen: boolean) => setOpen(isOpen),
    notificationSidebar: open !== undefined && (
      <Suspense>
        <NoticeDrawer open={open} {...reminders} onHide={() => setOpen(false)} />
      </Suspense>
    ),
  };
}
