import { LazyTooltipText, type LazyTooltipTextProps } from 'corvane-component';
import { dayjs } from 'corvane-utils';
import type { TFunction } from 'i18next';
import { memo, useCallback, useEffect, useReducer } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { subscribeToDayChange } from '#web/service/timeZone/subscribeToDayChange.ts';
import { type DisplayFormatConfig, formatRelativeTime } from './formatRelativeTime.ts';

interface TimeProps {
  timestamp: number;
  timeZoneId: string;
  /** Used when the runtime does not know the zone. */
  utcOffsetMinutes: number;
  placement?: LazyTooltipTextProps['placement'];
  className?: string;
}

function BaseDateTimeDisplay({
  timestamp,
  timeZoneId,
  utcOffsetMinutes,
  placement = 'bottom',
  className,
  displayFormatConfig,
  fullTimeFormat,
  dayChangeSubscibe,
}: TimeProps & {
  displayFormatConfig: DisplayFormatConfig;
  fullTimeFormat: string;
  dayChangeSubscibe?: (callback: () => void) => () => void;
}) {
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  useEffect(() => dayChangeSubscibe?.(rerender), [dayChangeSubscibe]);

  const zone = { timeZone: timeZoneId, utcOffsetMinutes };
  return (
    <LazyTooltipText
      className={className}
      placement={placement}
      renderTitle={() => dayjs.safeTz(timestamp, zone).format(fullTimeFormat)}
    >
      {formatRelativeTime(timestamp, zone, displayFormatConfig)}
    </LazyTooltipText>
  );
}

function createFormats(t: TFunction, showTime: boolean) {
  const thisYear = t(showTime ? 'datetime.calendar.else.showTime' : 'datetime.calendar.else');
  const otherYear = t(
    showTime ? 'datetime.calendar.lastYear.showTime' : 'datetime.calendar.lastYear',
  );
  const displayFormatConfig: DisplayFormatConfig = {
    sameDay: t('datetime.calendar.sameDay'),
    nextDay: t('datetime.calendar.nextDay'),
    lastDay: t('datetime.calendar.lastDay'),
    nextWeek: thisYear,
    lastWeek: thisYear,
    sameElse: (time, now) => time.format(time.year() === now.year() ? thisYear : otherYear),
  };
  return { displayFormatConfig, fullTimeFormat: t('datetime.calendar.full') };
}

/** By language and variant: six lookups for each row of a list would add up. */
const formatCache = new Map<string, ReturnType<typeof createFormats>>();

/** A time relative to today in the user's zone, with the full time in a tooltip. */
export const DateTimeDisplay = memo(function DateTimeDisplay({
  showTimeForElse = false,
  ...time
}: TimeProps & {
  /** Adds the time of day to dates other than yesterday, today and tomorrow. */
  showTimeForElse?: boolean;
}) {
  const { t, i18n } = useTranslation();
  const cacheKey = `${i18n.language} ${showTimeForElse}`;
  const formats = formatCache.get(cacheKey) ?? createFormats(t, showTimeForElse);
  formatCache.set(cacheKey, formats);

  const { timeZoneId: timeZone, utcOffsetMinutes } = time;
  const onDayChange = useCallback(
    (callback: () => void) => subscribeToDayChange({ timeZone, utcOffsetMinutes }, callback),
    [timeZone, utcOffsetMinutes],
  );
  return <BaseDateTimeDisplay {...time} {...formats} dayChangeSubscibe={onDayChange} />;
});
