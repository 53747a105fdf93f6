/*
 * Lays out the weeks of a month for print, each as a strip of day cells with at most five rows of
 * events over it. The events of a week are arranged once, and the same rows feed both the grid and
 * the search for days with hidden events. Those days get a mark in their cell and are repeated in
 * a list below the grid.
 */
import type { Dayjs } from 'dayjs';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EventHeight, paper } from './paper.ts';
import { DayColumns, DayList, EventRows } from './printParts.tsx';
import {
  dayIndexes,
  getItemsOfDay,
  getOverflowDayIndexes,
  getWeekRows,
  MaxEventInADayInGrid,
  type PrintedEvents,
} from './weekRows.ts';

const dateHeight = 16;

/**
 * The height is fixed at 16 for the dates, five rows of 18 for events and 2 more, 108 pixels with
 * the border included. The day columns are the first child and leave the flow to fill the whole
 * week, so the event rows start right below the padding that the dates occupy.
 */
const Week = styled.div`
  position: relative;
  box-sizing: border-box;
  height: ${dateHeight + MaxEventInADayInGrid * EventHeight + 2}px;
  padding-top: ${dateHeight}px;
  border-bottom: 1px solid ${paper.rule};
  break-inside: avoid;

  > :first-child {
    position: absolute;
    inset: 0;
    border-right: 1px solid ${paper.rule};
  }
`;

const Cell = styled.div`
  display: flex;
  justify-content: space-between;
  padding: 0 4px;
  border-left: 1px solid ${paper.rule};
  line-height: ${dateHeight}px;
`;

/** The month's grid, followed by the full list of every day that it can't show completely. */
export function MonthViewPrintContent({
  eventList,
  folders,
  weekStarts,
}: PrintedEvents & { weekStarts: readonly Dayjs[] }) {
  const { t } = useTranslation();
  const weeks = weekStarts.map((start) => {
    const rows = getWeekRows(eventList, folders, start);
    return { start, rows, overflowDays: getOverflowDayIndexes(rows) };
  });
  // Takes the items from all rows, not just those past the fifth, so a listed day also repeats the
  // events that the grid has room for.
  const overflow = weeks.flatMap(({ start, rows, overflowDays }) =>
    overflowDays.map((day) => ({ date: start.add(day, 'day'), events: getItemsOfDay(rows, day) })),
  );
  return (
    <>
      <DayColumns style={{ borderBottom: `1px solid ${paper.rule}`, textAlign: 'center' }}>
        {dayIndexes.map((day) => (
          <strong key={day}>{weekStarts[0]?.add(day, 'day').format('dddd')}</strong>
        ))}
      </DayColumns>
      {weeks.map(({ start, rows, overflowDays }) => (
        <Week key={start.valueOf()}>
          <DayColumns>
            {dayIndexes.map((day) => {
              const date = start.add(day, 'day');
              return (
                <Cell key={day}>
                  <strong>{date.format(date.date() === 1 ? t('datetime.format.md') : 'D')}</strong>
                  {overflowDays.includes(day) && <em>{t('calendar.print.overflow')}</em>}
                </Cell>
              );
            })}
          </DayColumns>
          <EventRows rows={rows.slice(0, MaxEventInADayInGrid)} />
        </Week>
      ))}
      {overflow.length > 0 && <DayList days={overflow} columns={3} />}
    </>
  );
}
