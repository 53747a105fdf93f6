/*
 * Lays the calendar out for paper and opens the print dialog. Events are first moved from the
 * account's time zone to a UTC scale that shows the same clock times, then named, coloured and
 * sorted, and `usePrintedView` picks the title and layout for the view. A portal puts the sheet
 * directly under the body, where the page CSS hides its siblings in print and the sheet itself on
 * screen. After printing, `onPrintFinish` tells the owner to unmount it.
 */
import { CalendarEventStatus, CalendarUserViewTypes } from 'corvane-interface';
import { dayjs, getWeekStartOfDate } from 'corvane-utils';
import type { Dayjs } from 'dayjs';
import { useEffect } from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getDisplayEventSubject } from '#web/modules/invitation/index.ts';
import { getDisplayOffset } from '#web/service/timeZone/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { toWallClock } from '../recurrence/wallClock.ts';
import { getShownSpan } from '../tab/gridTime.ts';
import { useEventTagColor } from '../tags/eventTags.ts';
import { DaysPrintContent, listDays } from './DaysPrintContent.tsx';
import { MonthViewPrintContent } from './MonthViewPrintContent.tsx';
import { paper } from './paper.ts';
import type { CalendarPrintParams } from './printParams.ts';
import { DateRange, DayList, MiniMonthCalendar } from './printParts.tsx';
import type { PrintedEvents } from './weekRows.ts';

/**
 * The selector for the body's children works only while the sheet is one of them. Height and
 * overflow are released because a page fixed to the window's height would be cut off after the
 * first sheet of paper.
 */
const getPageCss = (orientation: string) => `
  @page { size: ${orientation}; margin: 10mm; }
  @media screen { [data-calendar-print] { display: none; } }
  @media print {
    html, body {
      height: auto !important;
      min-width: 0 !important;
      overflow: visible !important;
      background: white !important;
      color-scheme: light !important;
    }
    body > :not([data-calendar-print]) { display: none !important; }
  }
`;

const Sheet = styled.div`
  background: white;
  color: ${paper.ink};
  font-size: 10px;
  line-height: 14px;
  print-color-adjust: exact;

  > header {
    display: flex;
    align-items: flex-start;
    gap: 16px;
    margin-bottom: 8px;
  }

  h1 {
    margin: 0 0 4px;
    color: inherit;
    font-size: 20px;
    font-weight: 600;
    line-height: 28px;

    &::first-letter {
      text-transform: uppercase;
    }
  }
`;

function usePrintedView(
  viewType: CalendarUserViewTypes,
  date: Dayjs,
  weekStart: number,
  events: PrintedEvents,
) {
  const { t } = useTranslation();
  // Setting the date to the number of days in the month gives its last day.
  const lastOfMonth = date.date(date.daysInMonth());
  switch (viewType) {
    case CalendarUserViewTypes.Day:
      return {
        title: date.format(t('calendar.print.dateFormat')),
        content: <DaysPrintContent {...events} start={date} dayCount={1} />,
      };
    case CalendarUserViewTypes.Week: {
      const start = getWeekStartOfDate(date, { weekStart });
      return {
        title: <DateRange start={start} end={start.add(6, 'day')} />,
        content: <DaysPrintContent {...events} start={start} dayCount={7} />,
      };
    }
    case CalendarUserViewTypes.List: {
      // From `date` to the end of the month, both included: from the 10th of a month with 30 days,
      // that is 30 - 10 + 1 = 21 days.
      const days = listDays(events, date, lastOfMonth.date() - date.date() + 1);
      return {
        title: <DateRange start={date} end={lastOfMonth} />,
        content: days.length > 0 ? <DayList days={days} columns={1} /> : t('calendar.print.empty'),
      };
    }
    default: {
      // Starts with the week that holds the 1st, which may begin in the month before. Six weeks
      // are enough for 31 days after up to 6 leading ones; the filter drops weeks that begin after
      // the last day. A 28-day month that starts with the week keeps four.
      const first = getWeekStartOfDate(date.date(1), { weekStart });
      const weekStarts = [0, 1, 2, 3, 4, 5]
        .map((week) => first.add(week * 7, 'day'))
        .filter((start) => !start.isAfter(lastOfMonth, 'day'));
      return {
        title: date.format(t('datetime.format.ym')),
        content: <MonthViewPrintContent {...events} weekStarts={weekStarts} />,
      };
    }
  }
}

/** While it is mounted, the window prints this view of the calendar and nothing else. */
export function CalendarPrintContainer({
  eventList: events,
  viewType,
  beginDate,
  folders,
  onPrintFinish,
}: CalendarPrintParams & { onPrintFinish: () => void }) {
  const { t } = useTranslation();
  const getTagColor = useEventTagColor();
  const timeZone = useTimeZone();
  const weekStart = timeZone.startDayOfWeek;
  // The offset at `beginDate`, since it can change within a year.
  const utcOffset = dayjs.safeTz(beginDate, timeZone).utcOffset();
  // On paper, each day has 24 hours, and nothing depends on the device.
  const toPaperTime = (time: number) => dayjs.utc(toWallClock(time, timeZone));
  const date = toPaperTime(beginDate).startOf('day');
  const eventList = events
    .map((event) => {
      const isCancelled = event.status === CalendarEventStatus.Cancelled;
      const prefix = isCancelled ? t('calendar.print.cancelled') : '';
      const subject = prefix + getDisplayEventSubject(event, t);
      const span = getShownSpan(event, timeZone);
      // For an all-day event, a start shown as 01:00 goes back to 00:00 of the same day. Timed
      // events keep their clock time.
      function toPaper(time: number) {
        const shown = toPaperTime(time);
        // Some zones skip the midnight of a change, and begin that day at one o'clock.
        return (event.allDay ? shown.startOf('day') : shown).valueOf();
      }
      const place = { start: toPaper(span.start), end: toPaper(span.end) };
      // `place` follows the spread so that it replaces the original times. From here on, `start`
      // and `end` are paper times and no longer real instants.
      return { ...event, ...place, subject, tagColor: getTagColor(event) };
    })
    .sort((a, b) => a.start - b.start || b.end - a.end);
  // The events arrive sorted by start, and of two with the same start the longer comes first.
  const { title, content } = usePrintedView(viewType, date, weekStart, { eventList, folders });

  // Depends on the callback, so the owner should pass a stable one: a new function runs the effect
  // again, and with it the print dialog.
  useEffect(() => {
    addEventListener('afterprint', onPrintFinish);
    // The dialog blocks the page, so it opens once React has finished its work.
    const timer = setTimeout(() => window.print());
    // Clearing the timer keeps the dialog from opening when the sheet is unmounted before it
    // fires.
    return () => {
      clearTimeout(timer);
      removeEventListener('afterprint', onPrintFinish);
    };
  }, [onPrintFinish]);

  const isMonth = viewType === CalendarUserViewTypes.Month;
  // `getTimezoneOffset` counts the other way round: at UTC+2 it gives -120, so the sign is turned
  // before comparing. The zone is printed when it differs from the device's offset.
  const isOtherZone = utcOffset !== -new Date(beginDate).getTimezoneOffset();
  // The middle of a month is in that month in every zone.
  const months = [0, 1].map((added) => date.date(15).add(added, 'month').valueOf());
  return createPortal(
    <Sheet data-calendar-print>
      <style>{getPageCss(isMonth ? 'landscape' : 'portrait')}</style>
      <header>
        <div style={{ flex: 1 }}>
          <h1>{title}</h1>
          {folders?.flatMap(({ selected, name }) => (selected ? name : [])).join(listSeparator())}
          {isOtherZone && (
            <div>
              {t('calendar.print.zone')} {timeZone.timeZone} (UTC{getDisplayOffset(utcOffset)})
            </div>
          )}
        </div>
        {months.map((time) => (
          <MiniMonthCalendar key={time} dateTimestamp={time} weekStart={weekStart} />
        ))}
      </header>
      {content}
    </Sheet>,
    document.body,
  );
}
