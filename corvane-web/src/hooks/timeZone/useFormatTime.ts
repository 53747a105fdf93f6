import { dayjs } from 'corvane-utils';
import { useTranslation } from '../useTranslation.ts';
import { useTimeZone } from './useTimeZone.ts';

/** Formats instants in the time zone of the user's settings. */
export function useFormatTime() {
  const { t } = useTranslation();
  const zone = useTimeZone();
  const formatAs = (pattern: string) => (time: number | string) => {
    const instant = new Date(time).getTime();
    return Number.isNaN(instant)
      ? t('misctext.unknown')
      : dayjs.safeTz(instant, zone).format(pattern);
  };
  return {
    formatDate: formatAs(t('datetime.calendar.lastYear')),
    formatDateTime: formatAs(t('datetime.calendar.lastYear.showTime')),
    formatFullTime: formatAs(t('datetime.calendar.full')),
    formatLogTime: formatAs('YYYY-MM-DD HH:mm:ss'),
  };
}
