/*
 * Chooses one day to stand for the whole range and turns its slot groups into time labels, or
 * hands the slot metrics to `components.timeGutter` if there is one.
 */
import type { ViewProps } from '../types.ts';
import * as dates from '../utils/dates.ts';
import { getTimeSlotMetrics, type TimeSlotOptions } from './timeSlotMetrics.ts';

const hasClockChange = (day: Date) => dates.diff(day, dates.dayAfter(day), 'hours') !== 24;

type GutterProps<E> = TimeSlotOptions &
  Pick<ViewProps<E>, 'localizer' | 'components'> & { range: readonly Date[]; selectedDate: Date };

/** The hour labels beside the columns. */
export function TimeGutter<E>(props: GutterProps<E>) {
  const { range, selectedDate, localizer, components } = props;
  const selectedDay = range.find((day) => dates.eq(day, selectedDate, 'day'));
  // The labels serve all columns, so they come from a day on which no hour is skipped.
  const candidates = [selectedDay ?? [], range, dates.dayAfter(selectedDate)].flat();
  // The order sets the preference: the selected day, then the others in the range. The day after
  // helps a single-day view whose only day has a clock change.
  const day = candidates.find((candidate) => !hasClockChange(candidate)) ?? selectedDate;
  const slotMetrics = getTimeSlotMetrics({
    ...props,
    min: dates.merge(day, props.min),
    max: dates.merge(day, props.max),
  });

  if (components.timeGutter) return <components.timeGutter slotMetrics={slotMetrics} />;
  // The first row keeps its height but no text, since labels are shifted up and this one would be
  // cut off at the top.
  return [...slotMetrics.groups.entries()].map(([row, [time]]) => (
    <div key={row} className="vsg-time-label">
      {row > 0 && time && localizer.format(time, 'timeGutterFormat')}
    </div>
  ));
}
