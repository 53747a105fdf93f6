/*
 * Supplies the dropdowns and the number field from which the recurrence forms are built. The
 * dropdowns prepare labelled options and hand them to one generic wrapper, while the chosen value
 * stays with the parent. The number field alone has state of its own: text that can't be reported
 * yet.
 */
import { Input, type SelectProps } from 'antd';
import { useState } from 'react';
import { Select } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatDuration } from '#web/utils/index.ts';
import { getNthWeekdayDesc, getWeekdayOptionDesc, MonthI18nKeys } from './description.ts';
import {
  type NthWeekdayOption,
  nthWeekdayOptions,
  type WeekdayOption,
  WholeWeekDayList,
} from './weekdays.ts';

interface ChoiceProps<Value> extends Pick<SelectProps, 'size' | 'style' | 'disabled'> {
  value: Value;
  onChange: (value: Value) => void;
}

/**
 * Passes on just the value, without the further arguments of the select's own callback. A caller's
 * `style` is merged last, so it can override the minimum width.
 */
function Choice<Value extends string | number>({
  style,
  onChange,
  ...props
}: ChoiceProps<Value> & Pick<SelectProps<Value>, 'options' | 'aria-label' | 'labelRender'>) {
  return (
    <Select<Value>
      {...props}
      popupMatchSelectWidth={false}
      style={{ minWidth: 100, ...style }}
      onChange={(value) => onChange(value)}
    />
  );
}

const hour = 60;
const day = 24 * hour;
/**
 * All in minutes: 1.5 hours become 90 and 7 days become 10,080.
 */
const OptionMinutes = [
  ...[0, 15, 30, 45],
  ...[1, 1.5, 2, 3, 4, 6, 8, 12].map((hours) => hours * hour),
  ...[1, 2, 3, 4, 5, 7].map((days) => days * day),
];

/**
 * An event may last 85 minutes, which is no option, and the select would then show the bare
 * number. `labelRender` formats the current value whether or not it is in the list.
 */
export function DurationSelect({
  durationMinutes,
  ...props
}: Omit<ChoiceProps<number>, 'value' | 'style'> & { durationMinutes: number }) {
  const { t } = useTranslation();
  return (
    <Choice
      {...props}
      aria-label={t('calendar.recurrence.duration')}
      style={{ width: 120 }}
      value={durationMinutes}
      labelRender={() => formatDuration(durationMinutes)}
      options={OptionMinutes.map((value) => ({ value, label: formatDuration(value) }))}
    />
  );
}

export function MonthSelect(props: ChoiceProps<number>) {
  const { t } = useTranslation();
  // Months count from 1 as in `byMonthList`, not from 0 as in dayjs.
  const options = MonthI18nKeys.map((key, index) => ({ value: index + 1, label: t(key) }));
  return <Choice {...props} aria-label={t('calendar.recurrence.label.month')} options={options} />;
}

/**
 * Needs the weekday because the word for a position can change with it, as in Portuguese.
 */
export function NthWeekdaySelect({
  weekday,
  ...props
}: ChoiceProps<NthWeekdayOption> & { weekday: WeekdayOption }) {
  const { t } = useTranslation();
  const options = nthWeekdayOptions.map((value) => ({
    value,
    label: getNthWeekdayDesc(value, weekday, t),
  }));
  return <Choice {...props} aria-label={t('calendar.recurrence.label.nth')} options={options} />;
}

export function WeekdaySelect(props: ChoiceProps<WeekdayOption>) {
  const { t } = useTranslation();
  const values = [...WholeWeekDayList, 'calendarDay', 'workingDay', 'weekend'] as const;
  const options = values.map((value) => ({ value, label: getWeekdayOptionDesc(value, t) }));
  return (
    <Choice {...props} aria-label={t('calendar.recurrence.label.weekday')} options={options} />
  );
}

/** Reports only integers within the limits. Other text stays until the field loses the focus. */
export function NumberInput({
  value,
  onChange,
  min = Number.MIN_SAFE_INTEGER,
  max = Number.MAX_SAFE_INTEGER,
  ...props
}: {
  value: number;
  onChange: (value: number) => void;
  min?: number;
  max?: number;
  className?: string;
  'aria-label': string;
}) {
  // Text that is no valid number yet. While undefined, the field shows `value`.
  const [pending, setPending] = useState<string>();

  // Empty text parses to NaN, which fails both comparisons, so the field can be cleared while the
  // parent keeps its last number.
  function change(text: string) {
    const number = Number.parseInt(text, 10);
    const isValid = number >= min && number <= max;
    setPending(isValid ? undefined : text);
    if (isValid) onChange(number);
  }

  // Brings a number outside the limits to the nearest one: with a minimum of 1, a typed 0 is
  // reported as 1. Empty text, or nothing pending, reports nothing and the field returns to
  // `value`.
  function settle() {
    const number = Number.parseInt(pending ?? '', 10);
    setPending(undefined);
    if (!Number.isNaN(number)) onChange(Math.min(Math.max(number, min), max));
  }

  return (
    <Input
      {...props}
      min={min}
      max={max}
      type="number"
      style={{ width: 72 }}
      value={pending ?? value}
      onChange={({ target }) => change(target.value)}
      onBlur={settle}
    />
  );
}
