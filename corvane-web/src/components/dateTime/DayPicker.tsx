import generateConfig from '@rc-component/picker/generate/dayjs';
import { DatePicker, type DatePickerProps } from 'antd';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { Dayjs } from 'dayjs';
import { type ComponentProps, useRef, useState } from 'react';
import { useTimeZone } from '#web/hooks/index.ts';
import { splitDateAndTime } from './timeOfDay.ts';
import { usePickerLocale } from './usePickerLocale.ts';

/**
 * The day of an instant in a time zone, as pickers take it: they work in the device's zone, so it has a
 * time that every day has there.
 */
export const toPickerDay = (timestamp: number, timeZone: SafeTimeZoneInfo) =>
  dayjs(`${splitDateAndTime(timestamp, timeZone).date}T12:00`);

const createPicker = (timeZone: SafeTimeZoneInfo) =>
  DatePicker.generatePicker({
    ...generateConfig,
    getNow: () => toPickerDay(Date.now(), timeZone),
  });

const pickers = new Map<string, ReturnType<typeof createPicker>>();

/** Pickers take their "today" from their type, so each zone has one of its own. */
function getPicker(timeZone: SafeTimeZoneInfo) {
  const key = `${timeZone.timeZone} ${timeZone.utcOffsetMinutes}`;
  const picker = pickers.get(key) ?? createPicker(timeZone);
  pickers.set(key, picker);
  return picker;
}

/**
 * Returns the same object until its days change. With another one, as from a form that renders again, a
 * picker would drop the date that the user is typing.
 */
function useSameDays<Days>(days: Days): Days {
  const [kept, setKept] = useState(days);
  if (JSON.stringify(days) === JSON.stringify(kept)) return kept;
  setKept(days);
  return days;
}

/** Picks a day. Its today and its weeks are the user's, whatever the device's zone is. */
export function DayPicker({
  timeZone,
  value,
  ...props
}: Omit<DatePickerProps<Dayjs, false>, 'locale' | 'picker' | 'showTime'> & {
  /** Whose today it is; the user's zone by default. */
  timeZone?: SafeTimeZoneInfo;
}) {
  const userZone = useTimeZone();
  const Picker = getPicker(timeZone ?? userZone);
  const { minDate, maxDate, onChange, onBlur } = props;
  const typed = useRef<Dayjs>(undefined);

  /** The picker reports a typed day a frame after it has lost the focus: too late for a click on Save. */
  function reportTyped() {
    const day = typed.current;
    typed.current = undefined;
    if (!day || day.isSame(value, 'day')) return;
    if (minDate && day.isBefore(minDate, 'day')) return;
    if (maxDate && day.isAfter(maxDate, 'day')) return;
    onChange?.(day, day.format('YYYY-MM-DD'));
  }

  return (
    <Picker
      {...props}
      value={useSameDays(value)}
      locale={usePickerLocale()}
      onCalendarChange={(day) => {
        typed.current = Array.isArray(day) ? undefined : (day ?? undefined);
      }}
      onBlur={(...args) => {
        reportTyped();
        onBlur?.(...args);
      }}
    />
  );
}

/** Like `DayPicker`, for the first and the last day of a range. */
export function DayRangePicker({
  value,
  ...props
}: Omit<ComponentProps<typeof DatePicker.RangePicker>, 'locale' | 'picker' | 'showTime'>) {
  const { RangePicker } = getPicker(useTimeZone());
  return <RangePicker {...props} value={useSameDays(value)} locale={usePickerLocale()} />;
}
