import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { TFunction } from 'i18next';

interface EventTime {
  start: number;
  end: number;
  isAllDay: boolean;
  recurrenceRule?: unknown;
  userTimeZone: SafeTimeZoneInfo;
  eventTimeZone: SafeTimeZoneInfo;
}

/** An event's time in the user's zone. All-day events keep the dates of their own zone. */
export function getEventTimeDescription(event: EventTime, t: TFunction): string {
  const { start, end, isAllDay } = event;
  const zone = isAllDay ? event.eventTimeZone : event.userTimeZone;
  const from = dayjs.safeTz(start, zone);
  // An all-day event ends at the midnight after its last day.
  const to = dayjs.safeTz(isAllDay ? Math.max(start, end - 1) : end, zone);
  const [fromDate, toDate] = [from, to].map((time) => time.format(t('calendar.time.dateFormat')));
  const isOneDay = fromDate === toDate;

  const time = isAllDay
    ? t('calendar.time.allDay', { dates: isOneDay ? fromDate : `${fromDate} – ${toDate}` })
    : `${fromDate}, ${from.format('HH:mm')} – ${isOneDay ? '' : `${toDate}, `}${to.format('HH:mm')}`;
  return event.recurrenceRule ? t('calendar.time.recurring', { time }) : time;
}
