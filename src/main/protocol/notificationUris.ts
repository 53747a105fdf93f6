import { serializeQuery } from 'corvane-utils';

const paths = { CALENDAR_OPEN: 'calendar-open', CALENDAR_DELAY: 'calendar-delay' } as const;

/** What the router knows the two notification URLs by. */
export const notificationRoutes = {
  calendarOpen: `/notification/${paths.CALENDAR_OPEN}`,
  calendarDelay: `/notification/${paths.CALENDAR_DELAY}`,
} as const;

/** The URL that opens the calendar at an event. */
export function buildCalendarOpenUrl(scheme: string, eventId: string, accountId?: string): string {
  return buildUrl(scheme, paths.CALENDAR_OPEN, eventId, accountId);
}

/** The URL that puts a reminder off. */
export function buildCalendarDelayUrl(scheme: string, eventId: string, accountId?: string): string {
  return buildUrl(scheme, paths.CALENDAR_DELAY, eventId, accountId);
}

export function parseEventIdFromCalendarUri(uri: string): string | undefined {
  return readQuery(uri, 'eventId');
}

export function parseAccountIdFromCalendarUri(uri: string): string | undefined {
  return readQuery(uri, 'accountId');
}

function buildUrl(scheme: string, path: string, eventId: string, accountId?: string): string {
  const query = serializeQuery({ eventId, accountId: accountId || undefined });
  return `${scheme}://notification/${path}?${query}`;
}

function readQuery(uri: string, name: string): string | undefined {
  return URL.parse(uri)?.searchParams.get(name) || undefined;
}
