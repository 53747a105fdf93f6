import { NotificationIcon } from 'corvane-component';
import type { TFunction } from 'i18next';
import { BorderlessSelect } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatDuration } from '#web/utils/index.ts';

const day = 24 * 60;
const alarmChoices = [0, 5, 10, 15, 30, 60, 120, day, 2 * day, 7 * day];

/** Without minutes, says that there is no reminder. */
export function getAlarmText(minutes: number | undefined, t: TFunction): string {
  if (minutes === undefined) return t('calendar.alarm.none');
  if (minutes === 0) return t('calendar.alarm.atStart');
  // Otherwise, 30 minutes would be half an hour.
  if (minutes < 60) return t('calendar.alarm.minutesBefore', { count: minutes });
  return t('calendar.alarm.before', { duration: formatDuration(minutes) });
}

const none = 'none';

/** Chooses how many minutes before the start the user is reminded. */
export function AlarmSelect({
  value,
  disabled,
  onChange,
  onRemove,
}: {
  value: number | undefined;
  disabled?: boolean;
  onChange: (minutes: number) => void;
  /** Without it, an event that has a reminder keeps one. */
  onRemove?: () => void;
}) {
  const { t } = useTranslation();
  const choices = alarmChoices.map((minutes) => ({
    value: minutes,
    label: getAlarmText(minutes, t),
  }));
  return (
    <BorderlessSelect
      aria-label={t('calendar.alarm.label')}
      prefix={<NotificationIcon size={16} style={{ display: 'block' }} />}
      disabled={disabled}
      value={value ?? (onRemove && none)}
      placeholder={getAlarmText(undefined, t)}
      labelRender={() => getAlarmText(value, t)}
      options={
        onRemove ? [{ value: none, label: getAlarmText(undefined, t) }, ...choices] : choices
      }
      onChange={(choice: number | typeof none) =>
        choice === none ? onRemove?.() : onChange(choice)
      }
    />
  );
}
