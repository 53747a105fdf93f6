import { classNames, dates } from 'pall-calendar';
import type { ReactNode } from 'react';
import { isChinese, t } from '../i18n/kitI18n.ts';
import { CalendarViewMode } from '../model/enums.ts';
import type { DateCache } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { getLunarText } from '../time/getLunarText.ts';
import { kitDate } from '../time/kitDate.ts';
import { isPastTime, toDayKey } from '../time/timeUtils.ts';

interface HeaderProps {
  date: Date;
  showLunar: boolean;
}

/** The day of the month; simplified Chinese has a word for today instead. */
export function getDayNumberText(date: Date, isToday: boolean): string {
  return isToday && isChinese() ? '今' : kitDate(date).format('D');
}

/** The date in the corner of a month cell. */
export function MonthDateHeader({
  label,
  date,
  showLunar,
  dateCache,
}: HeaderProps & { label: ReactNode; dateCache: DateCache }) {
  const marks = dateCache[toDayKey(date)];
  return (
    <span className="month-date-header" title={kitDate(date).format('LL')}>
      {marks?.isHoliday ? (
        <span className="day-mark holiday">{t('pc_pall_calendar_month_date_header_holiday')}</span>
      ) : (
        <>
          <span className="day-number">{label}</span>
          {showLunar && <span className="lunar">{getLunarText(date)}</span>}
          {marks?.isWorkingDay && (
            <span className="day-mark">{t('pc_pall_calendar_month_date_header_working')}</span>
          )}
        </>
      )}
    </span>
  );
}

/** The header of a day column, or of a weekday in the month view. */
export function CalendarViewHeader({ date, showLunar }: HeaderProps) {
  const { viewMode, selectedDate, today } = useSharedModels().defaultPageHooks.viewData;
  const day = kitDate(date);
  if (viewMode === CalendarViewMode.DAY) {
    return <span className="day-header">{day.format('LL    dddd')}</span>;
  }
  if (viewMode !== CalendarViewMode.WEEK) {
    const isSameWeekday = dates.weekday(date) === dates.weekday(today);
    return (
      <span className={classNames('weekday', isSameWeekday && 'select-date')}>
        {day.format('ddd')}
      </span>
    );
  }
  return (
    <span
      className={classNames(
        'week-header',
        dates.eq(date, selectedDate, 'day') && 'selected',
        isPastTime(date) && 'past-time',
      )}
    >
      <span className="weekday">{day.format('ddd')}</span>
      <span className="week-header-date">
        <span className="day-number">{getDayNumberText(date, dates.eq(date, today, 'day'))}</span>
        {showLunar && isChinese() && <span className="lunar">{getLunarText(date)}</span>}
      </span>
    </span>
  );
}
