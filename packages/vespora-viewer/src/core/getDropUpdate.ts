import type { EventChange } from 'pall-calendar';
import { CalendarSourceEnum, CalendarTypeEnum, CalendarViewMode } from '../model/enums.ts';
import { isNormalEvent } from '../model/eventStatus.ts';
import type { EventInstance, EventUpdate } from '../model/types.ts';

/** What a drop asks the host to change; nothing if the drop is refused. */
export function getDropUpdate(
  { eventInstance, start, end, isAllDay }: EventChange<EventInstance>,
  viewMode: CalendarViewMode,
): EventUpdate | undefined {
  if (eventInstance.interaction === false) return undefined;
  const mustStayInFuture =
    isNormalEvent(eventInstance) &&
    eventInstance.source === CalendarSourceEnum.PALL &&
    eventInstance.type === CalendarTypeEnum.DEFAULT;
  if (mustStayInFuture && start < new Date()) return undefined;

  const hasAllDayRow = viewMode === CalendarViewMode.DAY || viewMode === CalendarViewMode.WEEK;
  const allDay = hasAllDayRow ? isAllDay.droppedOnAllDaySlot : eventInstance.allDay;
  return { eventInstance, updateData: { start, end, allDay } };
}
