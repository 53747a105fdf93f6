/*
 * Describes the tab that shows a single event. Its props are written to the page's URL and read
 * back from it, with the account in the path and the event id in the query.
 */
import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';

export type EventDetailTabProps = { eventId: string; accountId?: string };

export const eventDetailTabConfig = new TabConfig<EventDetailTabProps>('calendar-event', {
  // The ids of occurrences can hold characters that the server refuses in a page's path.
  serialize: ({ accountId, eventId }) => ({
    pathname: writeAccountPath(accountId),
    search: writeQuery({ eventId }),
  }),
  // A URL without the parameter gives an empty event id, not undefined.
  resolveProps: ({ pathname, search }) => ({
    accountId: readAccountPath(pathname).accountId,
    eventId: readSingleParameter(search, 'eventId') ?? '',
  }),
  // An event opened through two accounts gets two keys. Without an account, the key of `e1` is
  // `/e1`.
  generateKey: ({ accountId = '', eventId }) => `${accountId}/${eventId}`,
  canClose: true,
});

export function openCalendarEventDetailTab(props: EventDetailTabProps): void {
  eventDetailTabConfig.openTab({ props }).focus();
}
