/*
 * Supplies the parts that the printed views share: the column grid, headings, a small month table
 * and two ways to show events. Across a week, events are placed by column index; under a day, they
 * follow each other as lines. Both ways end in the same event box, with a border for events that
 * cross days and a dot for the others. The lists print what they are given, without filtering or
 * sorting.
 */
import { dayjs } from 'corvane-utils';
import type { Dayjs } from 'dayjs';
import { styled } from 'styled-components';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DisplayEventItem } from './DisplayEventItem.tsx';
import { EventGap, EventHeight, paper } from './paper.ts';
import { type DisplayItem, dayIndexes } from './weekRows.ts';

/**
 * Each child becomes a column of equal width. The minimum of 0 keeps long content from widening
 * its column, which would shift the days away from the sevenths by which `EventRows` places its
 * boxes.
 */
export const DayColumns = styled.div`
  display: grid;
  grid-auto-columns: minmax(0, 1fr);
  grid-auto-flow: column;
`;

const SmallMonth = styled.table`
  border-collapse: collapse;
  font-size: 8px;
  line-height: 10px;
  text-align: center;

  caption {
    padding: 0;
    color: inherit;
    font-weight: 600;
    text-align: center;
    caption-side: top;

    &::first-letter {
      text-transform: uppercase;
    }
  }

  th,
  td {
    width: 15px;
    padding: 0;
    font-weight: normal;
  }
`;

/**
 * Keeps a heading and its events together when the list breaks into columns or pages.
 */
const Day = styled.section`
  margin-bottom: 8px;
  break-inside: avoid;

  > h2 {
    margin: 0 0 4px;
    border-bottom: 1px solid ${paper.rule};
    color: inherit;
    font-size: 11px;
    font-weight: 600;
  }
`;

export function DateRange({ start, end }: { start: Dayjs; end: Dayjs }) {
  const { t } = useTranslation();
  // The end names its year only if it differs from that of the start, as in a week from December
  // to January.
  const endFormat = start.year() === end.year() ? 'datetime.format.md' : 'datetime.format.ymd';
  return `${start.format(t('datetime.format.ymd'))} - ${end.format(t(endFormat))}`;
}

export function MiniMonthCalendar({
  dateTimestamp,
  weekStart,
}: {
  dateTimestamp: number;
  weekStart: number;
}) {
  const { t } = useTranslation();
  // The user's zone decides which month the timestamp falls in. The first of that month is then
  // built from its plain numbers in the device's zone, so only its date fields are meaningful, not
  // the moment it stands for.
  const zoned = dayjs.safeTz(dateTimestamp, useTimeZone());
  const first = dayjs(new Date(zoned.year(), zoned.month(), 1));
  const firstWeekday = Math.abs(weekStart % 7);
  // A month that starts on Wednesday (3) in weeks from Monday (1) has 2 blanks. Adding 7 avoids a
  // negative result: one that starts on Sunday (0) gives (0 - 1 + 7) % 7 = 6.
  const blanks = (first.day() - firstWeekday + 7) % 7;
  // Numbers below 1 stand for the empty cells before the first.
  const days = Array.from({ length: blanks + first.daysInMonth() }, (_, i) => i - blanks + 1);
  // The last week isn't filled up: 2 blanks and 31 days make 33 cells, so the fifth row has 5.
  const weeks = [...Map.groupBy(days, (_, index) => Math.floor(index / 7))];
  return (
    <SmallMonth>
      <caption>{first.format(t('datetime.format.ym'))}</caption>
      <thead>
        <tr>
          {dayIndexes.map((index) => (
            <th key={index}>{first.day((firstWeekday + index) % 7).format('dd')}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {weeks.map(([week, cells]) => (
          <tr key={week}>
            {cells.map((day) => (
              <td key={day}>{day > 0 && day}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </SmallMonth>
  );
}

/** Rows of events over the days of a week. */
export function EventRows({ rows }: { rows: readonly DisplayItem[][] }) {
  // Boxes are 2 pixels lower than their row, which leaves a gap between rows. An item with index 2
  // and size 2 starts at 2/7 of the width and covers 2/7, less 2 pixels on each side. What remains
  // in `item`, such as colour, subject and arrows, goes to the box unchanged.
  return [...rows.entries()].map(([index, row]) => (
    <div key={index} style={{ position: 'relative', height: EventHeight }}>
      {row.map(({ id, startIndex, size, isCrossDay, ...item }) => (
        <DisplayEventItem
          {...item}
          key={id}
          height={EventHeight - EventGap}
          textLineHeight={EventHeight - EventGap - 2}
          showBorder={isCrossDay}
          showDot={!isCrossDay}
          style={{
            position: 'absolute',
            left: `calc(${(startIndex / 7) * 100}% + 2px)`,
            width: `calc(${(size / 7) * 100}% - 4px)`,
          }}
        />
      ))}
    </div>
  ));
}

export interface ListedDay {
  date: Dayjs;
  /**
   * Position and arrows are left out, as a list has no columns; a full `DisplayItem` still fits.
   */
  events: readonly Pick<DisplayItem, 'id' | 'color' | 'subject' | 'isCrossDay'>[];
}

export function EventLines({ events }: Pick<ListedDay, 'events'>) {
  return events.map(({ id, color, subject, isCrossDay }) => (
    <DisplayEventItem
      color={color}
      subject={subject}
      key={id}
      height={EventHeight}
      textLineHeight={EventHeight - 2}
      showBorder={isCrossDay}
      showDot={!isCrossDay}
      style={{ width: '100%', marginBottom: EventGap }}
    />
  ));
}

/** Days with all their events, one line each. */
export function DayList({ days, columns }: { days: readonly ListedDay[]; columns: number }) {
  const { t } = useTranslation();
  return (
    <div style={{ columns, columnGap: 24, marginTop: 12 }}>
      {days.map(({ date, events }) => (
        <Day key={date.valueOf()}>
          <h2>{date.format(t('datetime.format.mdwd'))}</h2>
          <EventLines events={events} />
        </Day>
      ))}
    </div>
  );
}
