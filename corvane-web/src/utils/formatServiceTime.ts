import { dayjs } from 'corvane-utils';
import i18next from 'i18next';

const numericTime = /^\d{4}-\d\d-\d\d[ T]\d\d:\d\d(?::\d\d)?$/;

/**
 * Puts a time that the service wrote as "2026-01-02 03:04" into the form of the page's language. Any
 * other text stays as it is.
 */
export function formatServiceTime(text = ''): string {
  if (!numericTime.test(text)) return text;
  // The service has chosen the time zone already.
  return dayjs.utc(text).format(i18next.t('datetime.calendar.lastYear.showTime'));
}
