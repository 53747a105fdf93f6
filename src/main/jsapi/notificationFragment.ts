/*
 * Turns a page's request for a calendar reminder into a desktop notification and sends the user's
 * answer back as one of two events. The answer can come by two paths: through the callbacks in the
 * options, or as a URL that the router hands to the routes registered here. Both paths use the
 * same event names and the same eventId and accountId fields, so pages need not know which one was
 * taken.
 */
import { BridgeFragment } from 'desktop-bridge';
import type { CalendarNotification, NotificationContract } from '#common/bridge/notification.ts';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { DesktopHost, HostNotificationOptions } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import {
  buildCalendarDelayUrl,
  buildCalendarOpenUrl,
  type createProtocolRouter,
  notificationRoutes,
  parseAccountIdFromCalendarUri,
  parseEventIdFromCalendarUri,
} from '../protocol/index.ts';
import { isWindows } from '../utils/platform.ts';
import { buildToastXml } from './calendarToast.ts';

const logger = getLogger('CalendarNotification');

/** Shows reminders of the calendar on the desktop, and tells pages how the user responds. */
export function createNotificationFragment(
  /** Of one account, where that is known. */
  showNotification: (
    options: HostNotificationOptions,
    accountId: string | undefined,
  ) => ReturnType<DesktopHost['showNotification']>,
  router: Pick<ReturnType<typeof createProtocolRouter>, 'registerRoute'>,
): BridgeFragment<NotificationContract> {
  const { scheme } = customConfiguration;
  const fragment = new BridgeFragment<NotificationContract>('notification', {
    // A failure to show is caught inside show, so the page that asked is not told; the log has it.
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
      const options: HostNotificationOptions = {
        title,
        body,
        actions: [{ id: 'delay', label: actionLabel }],
        onAction: () => fragment.send('calendarDelayClicked', event),
        onClick: () => fragment.send('calendarNotificationBodyClicked', event),
        ...(isWindows && {
          toastXml: buildToastXml({
            launch: buildCalendarOpenUrl(scheme, eventId, accountId),
            title,
            body,
            actionLabel,
            actionArguments: buildCalendarDelayUrl(scheme, eventId, accountId),
          }),
        }),
      };
      const isShown = await showNotification(options, accountId);
      // A falsy result is not treated as a failure: it leaves no log line at all.
      if (isShown) logger.info(`[CalendarNotification] os_show eventId: ${eventId}`);
    } catch (error) {
      logger.error(`[CalendarNotification] os_failed eventId: ${eventId}`, error);
    }
  }

  // Windows reports a click by starting the application with one of these URLs.
  const { calendarDelay, calendarOpen } = notificationRoutes;
  // Pairs each route with the event that the callback for the same action sends, so a change to
  // onAction or onClick above has to be made here too.
  const pushes = {
    [calendarDelay]: 'calendarDelayClicked',
    [calendarOpen]: 'calendarNotificationBodyClicked',
  } as const;
  for (const route of [calendarDelay, calendarOpen] as const) {
    router.registerRoute(route, (uri) => {
      const eventId = parseEventIdFromCalendarUri(uri);
      const accountId = parseAccountIdFromCalendarUri(uri);
      // A URL without an event id is dropped without a log line, while accountId is sent on
      // unchecked.
      if (eventId) fragment.send(pushes[route], { eventId, accountId });
    });
  }
  return fragment;
}
