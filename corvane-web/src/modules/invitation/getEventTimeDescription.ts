import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { TFunction } from 'i18next';
import { rangeSeparator } from '#web/utils/strings.ts';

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
  const toDate = (time: typeof from) => time.format(t('calendar.time.dateFormat'));
  const isOneDay = toDate(from) === toDate(to);
  function withDate(time: typeof from) {
    const date = toDate(time);
    // East Asian languages write no comma here, and no space after a full-width bracket.
    const separator = date.endsWith('）') ? '' : /[年년]/.test(date) ? ' ' : ', ';
    return date + separator + time.format('HH:mm');
  }

  const range = (first: string, last: string) => first + rangeSeparator() + last;
  const time = isAllDay
    ? t('calendar.time.allDay', {
        dates: isOneDay ? toDate(from) : range(toDate(from), toDate(to)),
      })
    : range(withDate(from), isOneDay ? to.format('HH:mm') : withDate(to));
  return event.recurrenceRule ? t('calendar.time.recurring', { time }) : time;
}
