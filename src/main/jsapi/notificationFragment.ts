import { BridgeFragment } from 'desktop-bridge';
import type {
  CalendarNotification,
  NotificationContract,
} from '../../common/bridge/notification.ts';
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';

const logger = getLogger('CalendarNotification');

/** Shows reminders of the calendar on the desktop, and tells pages what the person answers. */
export function createNotificationFragment(
  host: Pick<DesktopHost, 'showNotification'>,
): BridgeFragment<NotificationContract> {
  const fragment = new BridgeFragment<NotificationContract>('notification', {
    showCalendarNotification: (_event, notification) => show(notification),
  });

  async function show({
    title,
    body,
    actionLabel,
    eventId,
    accountId,
  }: CalendarNotification): Promise<void> {
    const event = { eventId, accountId };
    try {
      await host.showNotification({
        title,
        body,
        actions: [{ id: 'delay', label: actionLabel }],
        onAction: () => fragment.send('calendarDelayClicked', event),
        onClick: () => fragment.send('calendarNotificationBodyClicked', event),
      });
      logger.info(`[CalendarNotification] os_show eventId: ${eventId}`);
    } catch (error) {
      logger.error(`[CalendarNotification] os_failed eventId: ${eventId}`, error);
    }
  }

  return fragment;
}
