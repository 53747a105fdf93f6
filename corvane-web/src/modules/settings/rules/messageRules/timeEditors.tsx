import { dayjs } from 'corvane-utils';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { rangeSeparator } from '#web/utils/strings.ts';
import { SettingsHint, SettingsInline, SettingsInput } from '../../frame/index.ts';
import type { ConditionOperator, DailyTimeWindow, DateRange } from './conditionItems.ts';

const timeOfBound = { start: '00:00:00.000', end: '23:59:59.999' };

/** Whole days in the account's time zone, the first and the last one included. */
export function DateValueEditor({
  operator,
  value,
  onChange,
}: {
  operator: ConditionOperator | undefined;
  value: DateRange;
  onChange: (value: DateRange) => void;
}) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();

  function renderBound(bound: keyof DateRange) {
    const moment = value[bound];
    const toMoment = (day: string) =>
      dayjs.utc(`${day}T${timeOfBound[bound]}`).safeTz(timeZone, true).valueOf();
    return (
      // Uncontrolled, since a half-typed year is a valid date that must stay in the field.
      <SettingsInput
        type="date"
        aria-label={t(`setting.rules.date.${bound}`)}
        min="1970-01-01"
        max="9999-12-31"
        style={{ width: 148 }}
        defaultValue={
          moment === undefined ? '' : dayjs(moment).safeTz(timeZone).format('YYYY-MM-DD')
        }
        onChange={({ target: { value: day } }) =>
          onChange({ ...value, [bound]: day >= '1970' ? toMoment(day) : undefined })
        }
      />
    );
  }

  return (
    <SettingsInline>
      {operator !== 'before' && renderBound('start')}
      {operator === 'between' && rangeSeparator().trim()}
      {operator !== 'after' && renderBound('end')}
    </SettingsInline>
  );
}

export function DailyTimeValueEditor({
  value,
  onChange,
}: {
  value: DailyTimeWindow;
  onChange: (value: DailyTimeWindow) => void;
}) {
  const { t } = useTranslation();
  const ownOffset = useTimeZone().utcOffsetMinutes;
  const isNew = !value.startTime && !value.endTime;
  const utcOffsetMinutes = value.utcOffsetMinutes ?? (isNew ? ownOffset : undefined);
  const renderBound = (bound: 'startTime' | 'endTime') => (
    <SettingsInput
      type="time"
      aria-label={t(`setting.rules.time.${bound}`)}
      style={{ width: 124 }}
      value={value[bound]}
      onChange={({ target }) => onChange({ ...value, utcOffsetMinutes, [bound]: target.value })}
    />
  );
  return (
    <SettingsInline>
      {renderBound('startTime')}
      {rangeSeparator().trim()}
      {renderBound('endTime')}
      {utcOffsetMinutes !== undefined && (
        <SettingsHint>UTC{dayjs.utc().utcOffset(utcOffsetMinutes).format('Z')}</SettingsHint>
      )}
    </SettingsInline>
  );
}
