import type { Dayjs } from 'dayjs';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isRegularEvent } from './arrangement/dayLayout.ts';
import type { PrintedEvents } from './MonthViewPrintContent.tsx';
import { OneDayRegularEventList } from './OneDayRegularEventList.tsx';
import { paper } from './paper.ts';
import { DayColumns, DayList, EventLines, EventRows } from './printParts.tsx';
import { dayIndexes, getItemsOfDay, getWeekRows } from './weekRows.ts';

const gutterWidth = 36;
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

/** The days from `start` that have events, each with all of them. */
export function listDays({ eventList, folders }: PrintedEvents, start: Dayjs, dayCount: number) {
  const weeks = Array.from({ length: Math.ceil(dayCount / 7) }, (_, i) => start.add(i * 7, 'day'));
  const order = new Map(eventList.map(({ id }, index) => [id, index]));
  return weeks
    .flatMap((week) => {
      const rows = getWeekRows(eventList, folders, week);
      return dayIndexes.map((day) => ({
        date: week.add(day, 'day'),
        events: getItemsOfDay(rows, day).sort(
          (a, b) => (order.get(a.id) ?? 0) - (order.get(b.id) ?? 0),
        ),
      }));
    })
    .filter(({ events }, index) => index < dayCount && events.length > 0);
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
  const longEvents = eventList.filter((event) => !isRegularEvent(event));
  const listed = isWeek ? listDays(events, start, dayCount) : [];
  const longRows = getWeekRows(longEvents, folders, start);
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
            <EventRows rows={longRows} />
          </>
        ) : (
          <EventLines events={getItemsOfDay(longRows, 0)} />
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
              {...{ eventList, folders, oneHourHeight }}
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
