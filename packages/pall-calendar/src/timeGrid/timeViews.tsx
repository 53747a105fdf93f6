/*
 * Defines three views that differ in the days they show and in their `eventOffset`, and that all
 * render the same time grid through `DaysView`. Each carries `range`, `navigate` and `title` as
 * properties, which can be used without rendering it. The static `range` is the function that the
 * rendered view uses too, so both agree on the days.
 */
import { useMemo } from 'react';
import type { ViewOptions, ViewProps } from '../types.ts';
import * as dates from '../utils/dates.ts';
import { stepBy } from '../utils/stepBy.ts';
import { TimeGrid } from './TimeGrid.tsx';

type GetDays = (date: Date, options: ViewOptions) => Date[];

const dayRange = (date: Date) => [dates.startOf(date, 'day')];

const weekRange: GetDays = (date, { localizer }) =>
  dates.daysFrom(dates.startOfWeek(date, localizer.firstOfWeek()), 7);

/** Monday to Friday. */
export const workWeekRange: GetDays = (date, options) =>
  weekRange(date, options).filter((day) => dates.weekday(day) % 6 !== 0);

/**
 * Formats the span from the first to the last day; `date` stands in for both if there are no days.
 */
const rangeTitle = (getDays: GetDays) => (date: Date, options: ViewOptions) => {
  const days = getDays(date, options);
  const range = { start: days[0] ?? date, end: days.at(-1) ?? date };
  return options.localizer.format(range, 'dayRangeHeaderFormat');
};

function DaysView<E>({
  date,
  getDays,
  ...props
}: ViewProps<E> & { getDays: GetDays; eventOffset: number }) {
  const { localizer } = props;
  // Keeps the same array until an input changes, which requires `getDays` to be a stable function,
  // not an inline one.
  const range = useMemo(() => getDays(date, { localizer }), [getDays, date, localizer]);
  return <TimeGrid {...props} range={range} selectedDate={date} />;
}

export function Day<E>(props: ViewProps<E>) {
  return <DaysView {...props} getDays={dayRange} eventOffset={10} />;
}
Day.range = dayRange;
Day.navigate = stepBy(1, 'day');
Day.title = (date: Date, { localizer }: ViewOptions) => localizer.format(date, 'dayHeaderFormat');

export function Week<E>(props: ViewProps<E>) {
  return <DaysView {...props} getDays={weekRange} eventOffset={10} />;
}
Week.range = weekRange;
Week.navigate = stepBy(7, 'day');
Week.title = rangeTitle(weekRange);

export function WorkWeek<E>(props: ViewProps<E>) {
  return <DaysView {...props} getDays={workWeekRange} eventOffset={15} />;
}
WorkWeek.range = workWeekRange;
// Five days are shown, but a step is still seven, so that it lands in the next week.
WorkWeek.navigate = Week.navigate;
WorkWeek.title = rangeTitle(workWeekRange);
