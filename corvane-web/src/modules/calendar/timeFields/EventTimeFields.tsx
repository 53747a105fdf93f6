/*
 * Renders two date-time pickers and a checkbox as controlled inputs: what they show comes from
 * `time`, and no state is kept here. A picked value goes through getEventTimeHelper, which may
 * move the other end as well, so onChange receives a whole new time and not one field. Switching
 * all-day changes only the flag and leaves both timestamps as they are.
 */
import { CorVaneCheckbox } from 'corvane-component';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { DateTimePicker } from '#web/components/dateTime/DateTimePicker.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { rangeSeparator } from '#web/utils/strings.ts';
import { type EventSpan, getEventTimeHelper } from './eventTimeRules.ts';

/** The start, the end and the all-day switch, for a flex row. */
export function EventTimeFields<Time extends EventSpan>({
  time,
  timeZone,
  onChange,
}: {
  time: Time;
  timeZone: SafeTimeZoneInfo;
  onChange: (time: Time) => void;
}) {
  const { t } = useTranslation();
  const { changeStartTime, changeEndTime } = getEventTimeHelper(time, timeZone);
  // For an all-day event the helper takes just the date from a picked value and keeps the clock
  // times.
  const shared = { timeZone, timePickerDisable: time.isAllDay };
  return (
    <>
      <DateTimePicker
        {...shared}
        name={t('calendar.event.time.start')}
        value={time.startTimestamp}
        onChange={(value) => onChange(changeStartTime(value))}
      />
      <span aria-hidden>{rangeSeparator().trim()}</span>
      <DateTimePicker
        {...shared}
        name={t('calendar.event.time.end')}
        value={time.endTimestamp}
        onChange={(value) => onChange(changeEndTime(value))}
      />
      <CorVaneCheckbox
        style={{ minHeight: 32 }}
        checked={time.isAllDay}
        onChange={({ target }) => onChange({ ...time, isAllDay: target.checked })}
      >
        {t('calendar.event.time.allDay')}
      </CorVaneCheckbox>
    </>
  );
}
