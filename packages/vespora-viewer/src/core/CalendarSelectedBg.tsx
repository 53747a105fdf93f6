/*
 * Paints one day's share of the selection bar and rounds it only at the ends. With `startIdx` 2
 * and `endIdx` 4, day 2 gets `first` and the title, and day 4 gets `last`; index 0 shows the title
 * whatever the start is.
 */
import { classNames, type SelectedBackgroundProps } from 'pall-calendar';
import { t } from '../i18n/kitI18n.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { getSelectingColor } from './getSelectingColor.ts';

/** One day's part of the bar over the days that are being selected. */
export function CalendarSelectedBg({
  index,
  startIdx,
  endIdx,
  defaultSelectingEventBgColor,
}: SelectedBackgroundProps & { defaultSelectingEventBgColor?: string }) {
  const { calendarNavCache } = useSharedModels().calendarHook.viewData;
  return (
    <div
      className={classNames(
        'selected-bar',
        index === startIdx && 'first',
        index === endIdx && 'last',
      )}
      style={{ backgroundColor: getSelectingColor(calendarNavCache, defaultSelectingEventBgColor) }}
    >
      {(index === startIdx || index === 0) && t('pw_pall_note_no_title')}
    </div>
  );
}
