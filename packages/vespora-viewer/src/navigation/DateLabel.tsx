/*
 * Formats the date for a heading: Chinese adds the day only in the day view, while other languages
 * use one localized format for all views.
 */
import { isChinese } from '../i18n/kitI18n.ts';
import { CalendarViewMode } from '../model/enums.ts';
import { kitDate } from '../time/kitDate.ts';

export function DateLabel({ current, view }: { current: Date; view: CalendarViewMode }) {
  const chinesePattern = view === CalendarViewMode.DAY ? 'YYYY年M月D日' : 'YYYY年M月';
  return kitDate(current).format(isChinese() ? chinesePattern : 'll');
}
