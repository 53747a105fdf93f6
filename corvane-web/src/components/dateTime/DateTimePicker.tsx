import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Select } from '../input/Select.tsx';
import { DayPicker, toPickerDay, useRefuseText } from './DayPicker.tsx';
import { concatDateWithTime, parseTimeOfDay, splitDateAndTime } from './timeOfDay.ts';

const halfHours = Array.from({ length: 48 }, (_, index) =>
  dayjs.utc(index * 30 * 60_000).format('HH:mm'),
);

const Fields = styled.span`
  display: inline-flex;
  align-items: center;
  gap: 4px;
`;

interface FieldProps {
  /** The accessible name. */
  name: string;
  value: number;
  timeZone: SafeTimeZoneInfo;
  disabled?: boolean;
  onChange: (timestamp: number) => void;
}

/** Changes the date of an instant and keeps its time of day. */
export function DateField(props: FieldProps & { min?: number }) {
  const { name, value, min, timeZone, disabled, onChange } = props;
  const { time } = splitDateAndTime(value, timeZone);
  const { t } = useTranslation();
  return (
    <DayPicker
      timeZone={timeZone}
      aria-label={name}
      allowClear={false}
      suffix={null}
      disabled={disabled}
      format={t('datetime.format.ymdwd')}
      style={{ width: 200 }}
      value={toPickerDay(value, timeZone)}
      minDate={min === undefined ? undefined : toPickerDay(min, timeZone)}
      onChange={(day) =>
        day && onChange(concatDateWithTime(day.format('YYYY-MM-DD'), time, timeZone))
      }
    />
  );
}

/** Offers the half hours, and takes any other time that the user types. */
function TimeField({ name, value, timeZone, disabled, onChange }: FieldProps) {
  const [typed, setTyped] = useState('');
  const refuse = useRefuseText();
  const { date, time } = splitDateAndTime(value, timeZone);
  const parsed = parseTimeOfDay(typed);
  const choices = typed ? [parsed ?? time] : [...new Set([...halfHours, time])].sort();

  function choose(chosen: string | undefined) {
    setTyped('');
    if (chosen && chosen !== time) onChange(concatDateWithTime(date, chosen, timeZone));
  }

  return (
    <Select
      aria-label={name}
      suffix={null}
      disabled={disabled}
      style={{ width: 76 }}
      popupMatchSelectWidth={88}
      showSearch={{
        filterOption: false,
        searchValue: typed,
        // A space alone opens the list, which then has all times.
        onSearch: (text) => setTyped(text.trimStart()),
      }}
      value={time}
      options={choices.map((choice) => ({ value: choice }))}
      onChange={choose}
      onBlur={() => {
        if (typed && !parsed) refuse(typed);
        choose(parsed);
      }}
    />
  );
}

export function DateTimePicker({
  name,
  label,
  datePickerDisable,
  timePickerDisable,
  style,
  ...field
}: Omit<FieldProps, 'disabled'> & {
  label?: ReactNode;
  datePickerDisable?: boolean;
  timePickerDisable?: boolean;
  style?: CSSProperties;
}) {
  const { t } = useTranslation();
  return (
    <Fields style={style}>
      {label}
      <DateField
        {...field}
        name={t('calendar.event.time.date', { name })}
        disabled={datePickerDisable}
      />
      <TimeField
        {...field}
        name={t('calendar.event.time.time', { name })}
        disabled={timePickerDisable}
      />
    </Fields>
  );
}
