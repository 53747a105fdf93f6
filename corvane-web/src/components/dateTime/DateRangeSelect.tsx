import {
  type ICorvaneDate,
  type MailListQueryDateRange,
  MailListQueryDateStaticRanges,
} from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Select } from '../input/Select.tsx';
import { DayRangePicker, toPickerDay } from './DayPicker.tsx';

type Day = ReturnType<typeof dayjs>;

const toDay = ({ y, m, d }: ICorvaneDate) => dayjs(new Date(y, m - 1, d));
const fromDay = (day: Day) => ({ y: day.year(), m: day.month() + 1, d: day.date() });

export function DateRangeSelect({
  id,
  'aria-label': label,
  value,
  onChange,
}: {
  id?: string;
  'aria-label'?: string;
  value: MailListQueryDateRange | undefined;
  onChange: (range: MailListQueryDateRange | undefined) => void;
}) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const choices = ['any', ...MailListQueryDateStaticRanges, 'custom'] as const;

  function choose(choice: (typeof choices)[number]) {
    if (choice !== 'custom') return onChange(choice === 'any' ? undefined : choice);
    const today = toPickerDay(Date.now(), timeZone);
    onChange({ start: fromDay(today.subtract(1, 'month')), end: fromDay(today) });
  }

  return (
    <>
      <Select
        id={id}
        aria-label={label}
        placeholder={t('search.date.any')}
        value={typeof value === 'object' ? 'custom' : (value ?? null)}
        options={choices.map((choice) => ({ value: choice, label: t(`search.date.${choice}`) }))}
        onChange={choose}
      />
      {typeof value === 'object' && (
        <DayRangePicker
          aria-label={t('search.date.custom')}
          value={[toDay(value.start), toDay(value.end)]}
          onChange={(start, end) => onChange({ start: fromDay(start), end: fromDay(end) })}
        />
      )}
    </>
  );
}
