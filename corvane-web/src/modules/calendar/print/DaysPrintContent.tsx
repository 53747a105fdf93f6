/*
 * Lays out one day or a week for paper: long events on top, then a grid of 24 hours with a column
 * for each day. For a week, a list of its days with full titles follows on a new page. It expects
 * the dates and event times on the UTC scale that the print container makes, where each day has 24
 * hours. `listEventsOfDay` supplies both the lines above a single day and the list after a week.
 */
import { dayjs } from 'corvane-utils';
import type { Dayjs } from 'dayjs';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isInView } from './arrangement/arrangedEvent.ts';
import { isRegularEvent } from './arrangement/dayLayout.ts';
import { OneDayRegularEventList } from './OneDayRegularEventList.tsx';
import { paper } from './paper.ts';
import { DayColumns, DayList, EventLines, EventRows, type ListedDay } from './printParts.tsx';
import {
  dayIndexes,
  getEventColor,
  getWeekRows,
  type PrintedEvent,
  type PrintedEvents,
} from './weekRows.ts';

/**
 * Used twice, as the width of the hour labels and as the margin of the part above, so that the day
 * columns line up.
 */
const gutterWidth = 36;
/**
 * In pixels: 24 hours make a grid 768 high, which `break-inside` tries to keep on one page.
 */
const oneHourHeight = 32;
const hours = [...Array(24).keys()];

const Hours = styled.div`
  display: flex;
  border-block: 1px solid ${paper.rule};
  break-inside: avoid;

  > :first-child {
    flex: none;
    width: ${gutterWidth}px;
    color: ${paper.faintInk};
  }

  > :last-child {
    flex: 1;
    border-right: 1px solid ${paper.rule};
  }
`;

/** The time that matters on this day: an event that began before shows when it ends, if it does. */
function getTimeOnDay({ allDay, start, end }: PrintedEvent, dayStart: number, dayEnd: number) {
  if (allDay) return '';
  // An event from 22:00 to 02:00 shows "22:00" on its first day and "— 02:00" on the second. A day
  // that it fills completely gets no time.
  if (start >= dayStart) return `${dayjs.utc(start).format('HH:mm')} `;
  return end < dayEnd ? `— ${dayjs.utc(end).format('HH:mm')} ` : '';
}

function listEventsOfDay({ eventList, folders }: PrintedEvents, date: Dayjs): ListedDay['events'] {
  const dayStart = date.valueOf();
  const dayEnd = date.add(1, 'day').valueOf();
  // Keeps the order of `eventList`. An event that ends exactly at midnight doesn't cross the day,
  // because its end equals `dayEnd`.
  return eventList
    .filter((event) => isInView(event, dayStart, dayEnd))
    .map((event) => ({
      id: event.id,
      color: getEventColor(folders, event),
      subject: getTimeOnDay(event, dayStart, dayEnd) + event.subject,
      isCrossDay: event.start < dayStart || event.end > dayEnd,
    }));
}

/** The days from `start` that have events, each with all of them. */
export function listDays(events: PrintedEvents, start: Dayjs, dayCount: number): ListedDay[] {
  return Array.from({ length: dayCount }, (_, index) => start.add(index, 'day'))
    .map((date) => ({ date, events: listEventsOfDay(events, date) }))
    .filter((day) => day.events.length > 0);
}

/** One day or a week, hour by hour. A week's narrow columns cut titles, so a list follows it. */
export function DaysPrintContent({
  start,
  dayCount,
  ...events
}: PrintedEvents & { start: Dayjs; dayCount: 1 | 7 }) {
  const { t } = useTranslation();
  const { eventList, folders } = events;
  const isWeek = dayCount === 7;
  const days = dayIndexes.slice(0, dayCount).map((day) => start.add(day, 'day'));
  // Events that `isRegularEvent` turns down go above the grid, while the day columns are given the
  // whole list.
  const longEvents = eventList.filter((event) => !isRegularEvent(event));
  // Empty for a single day, which also leaves out the extra page. A week without events has none
  // either.
  const listed = isWeek ? listDays(events, start, dayCount) : [];
  return (
    <>
      <div style={{ marginLeft: gutterWidth }}>
        {isWeek ? (
          <>
            <DayColumns style={{ marginBottom: 2, textAlign: 'center' }}>
              {days.map((day) => (
                <strong key={day.valueOf()}>{day.format(t('calendar.print.dayFormat'))}</strong>
              ))}
            </DayColumns>
            <EventRows rows={getWeekRows(longEvents, folders, start)} />
          </>
        ) : (
          <EventLines events={listEventsOfDay({ eventList: longEvents, folders }, start)} />
        )}
      </div>
      <Hours>
        <div>
          {hours.map((hour) => (
            <div key={hour} style={{ height: oneHourHeight }}>
              {`${hour}`.padStart(2, '0')}:00
            </div>
          ))}
        </div>
        <DayColumns>
          {days.map((day) => (
            <OneDayRegularEventList
              eventList={eventList}
              folders={folders}
              oneHourHeight={oneHourHeight}
              key={day.valueOf()}
              beginTimestamp={day.valueOf()}
              style={{ borderLeft: `1px solid ${paper.rule}` }}
            />
          ))}
        </DayColumns>
      </Hours>
      {listed.length > 0 && (
        <div style={{ breakBefore: 'page' }}>
          <DayList days={listed} columns={2} />
        </div>
      )}
    </>
  );
}
