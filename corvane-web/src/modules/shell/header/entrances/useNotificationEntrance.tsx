/*
 * Turns the calendar's pending notices into a header button that opens and closes the notice
 * drawer. The drawer travels with the item as ctxHolder.
 */
import { NotificationIcon } from 'corvane-component';
import { useRemindersDisabled } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCalendarNotifyEventList } from '../../notices/reminders/useCalendarNotifyEventList.ts';
import { useNoticeDrawer } from '../../notices/reminders/useNoticeDrawer.tsx';
import type { FunctionalItem } from '../HeaderFunctionalItem.tsx';

export function useNotificationEntrance(): FunctionalItem {
  const { t } = useTranslation();
  const { isOpen, notifyItems, notificationSidebar, showNotificationSidebar } = useNoticeDrawer(
    useCalendarNotifyEventList(),
  );
  const isSilenced = useRemindersDisabled();
  const count = notifyItems.length;
  // One notice gives a bare dot, two give a dot with '2'. Disabled reminders hide the dot, but the
  // drawer can still be opened.
  return {
    key: 'notification',
    icon: <NotificationIcon size={16} />,
    title: t('misctext.notice'),
    showRedDot: count > 0 && !isSilenced,
    redDotDisplayText: count > 1 ? String(count) : undefined,
    ctxHolder: notificationSidebar,
    isOpen,
    onClick: () => showNotificationSidebar(!isOpen),
  };
}
