import type { CalendarNotifyEvent } from 'corvane-request-routes';
import { lazy, Suspense, useState } from 'react';

const NoticeDrawer = lazy(async () => ({
  default: (await import('./NoticeDrawer.tsx')).NoticeDrawer,
}));

export function useNoticeDrawer(notifyItems: readonly CalendarNotifyEvent[]) {
  const [open, setOpen] = useState<boolean>();
  return {
    isOpen: open ?? false,
    showNotificationSidebar: (isOpen: boolean) => setOpen(isOpen),
    notificationSidebar: open !== undefined && (
      <Suspense>
        <NoticeDrawer open={open} notifyItems={notifyItems} onHide={() => setOpen(false)} />
      </Suspense>
    ),
  };
}
