/*
 * Lists the events that touch a run of days as table rows of day, time and event. The owner's
 * events are cut down to the whole span and sorted once; each day then picks its own from that
 * list, so an event over several days gets a row under each of them. The functions attached to the
 * component tell the calendar which dates the list covers, how far to navigate and what title to
 * show, and they fall back to the same length as the component.
 */
import { styled } from 'styled-components';
import type { NavigateAction } from '../constants.ts';
import { EventButton } from '../EventButton.tsx';
import type { ViewOptions, ViewProps } from '../types.ts';
import { overlaps, rangeOf } from '../utils/accessors.ts';
import * as dates from '../utils/dates.ts';
import { stepBy } from '../utils/stepBy.ts';

/**
 * In days. The component, its range and its navigation must share this value, or the title and the
 * steps would not match the rows.
 */
const defaultLength = 30;

// Fixed columns and the same scroll bar gutter keep the two tables in line.
const AgendaRoot = styled.div`
  display: flex;
  flex: 1;
  flex-direction: column;
  min-height: 0;

  .vsg-agenda-header,
  .vsg-agenda-content {
    overflow-y: auto;
    scrollbar-gutter: stable;
  }

  .vsg-agenda-header {
    flex: none;
  }

  .vsg-agenda-table {
    width: 100%;
    border-collapse: collapse;
    table-layout: fixed;
  }

  th,
  td {
    padding: 8px 12px;
    border-bottom: var(--vsg-line);
    text-align: start;
    vertical-align: top;
  }

  .vsg-agenda-empty {
    margin: auto;
    color: var(--dt-color-text-tertiary);
  }
`;

/**
 * One element serves both tables, so a width is changed in one place. The last column takes what
 * the first two leave.
 */
const columns = (
  <colgroup>
    <col style={{ width: 128 }} />
    <col style={{ width: 176 }} />
    <col />
  </colgroup>
);

/** A table of the events of `length` days. */
export function Agenda<E>(props: ViewProps<E>) {
  const { date, length = defaultLength, accessors, localizer } = props;
  const { messages } = localizer;
  // Starts at the beginning of the day even if `date` has a time, so events from earlier that day
  // are listed too.
  const span = { start: dates.startOf(date, 'day'), end: dates.dayAfter(date, length) };
  // `filter` makes a new array, so sorting it leaves the owner's array in its order.
  const events = props.events
    .filter((event) => overlaps(event, span, accessors))
    .sort((a, b) => +accessors.start(a) - +accessors.start(b));
  const context = {
    ...props,
    onSelect: props.onSelectEvent,
    onDoubleClick: props.onDoubleClickEvent,
  };

  // An event from Monday 22:00 to Wednesday 10:00 shows its start and a dash on Monday, the
  // all-day text on Tuesday, and a dash and its end on Wednesday.
  function timeLabel(event: E, day: dates.DateRange): string {
    const range = rangeOf(event, accessors);
    // Strict comparisons: an event that ends exactly when the day ends does not count as going on,
    // and keeps its end time.
    const [beganBefore, endsAfter] = [range.start < day.start, range.end > day.end];
    if (accessors.allDay(event) || (beganBefore && endsAfter)) return messages.allDay;
    if (beganBefore) return `— ${localizer.format(range.end, 'agendaTimeFormat')}`;
    if (endsAfter) return `${localizer.format(range.start, 'agendaTimeFormat')} —`;
    return localizer.format(range, 'agendaTimeRangeFormat');
  }

  // A day without events gives no rows, so its date is left out of the table.
  function renderDay(start: Date) {
    const day = { start, end: dates.dayAfter(start) };
    const dayEvents = events.filter((event) => overlaps(event, day, accessors));
    // Only the first row of a day has the date cell, which spans the others. A second one would
    // push their cells out of their columns.
    return [...dayEvents.entries()].map(([row, event]) => (
      <tr key={`${+start}-${row}`}>
        {row === 0 && (
          <th scope="row" rowSpan={dayEvents.length}>
            {localizer.format(start, 'agendaDateFormat')}
          </th>
        )}
        <td>{timeLabel(event, day)}</td>
        <td>
          <EventButton type="date" context={context} event={event} continuesPrior continuesAfter />
        </td>
      </tr>
    ));
  }

  return (
    <AgendaRoot className="vsg-agenda-view">
      {events.length === 0 ? (
        <span className="vsg-agenda-empty">{messages.noEventsInRange}</span>
      ) : (
        <>
          <div className="vsg-agenda-header">
            <table className="vsg-agenda-table">
              {columns}
              <thead>
                <tr>
                  <th className="vsg-header">{messages.date}</th>
                  <th className="vsg-header">{messages.time}</th>
                  <th className="vsg-header">{messages.event}</th>
                </tr>
              </thead>
            </table>
          </div>
          <div className="vsg-agenda-content">
            <table className="vsg-agenda-table">
              {columns}
              <tbody>{dates.daysFrom(date, length).flatMap(renderDay)}</tbody>
            </table>
          </div>
        </>
      )}
    </AgendaRoot>
  );
}

Agenda.range = (start: Date, { length = defaultLength }: Partial<ViewOptions> = {}) => ({
  start,
  end: dates.add(start, length, 'day'),
});
// A step is as long as the list: with 30 days, the next page after June 1 starts on July 1.
Agenda.navigate = (
  date: Date,
  action: NavigateAction,
  { length = defaultLength }: Partial<ViewOptions> = {},
) => stepBy(length, 'day')(date, action);
Agenda.title = (start: Date, options: ViewOptions) =>
  options.localizer.format(Agenda.range(start, options), 'agendaHeaderFormat');
