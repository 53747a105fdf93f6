import { t } from '../i18n/kitI18n.ts';
import { formatEventClock, kitDate } from '../time/kitDate.ts';
import {
  formatBlockTime,
  formatCalendarTime,
  formatInviteTimeForAllDay,
} from '../time/timeUtils.ts';
import { CalendarNavType, EventResponseStatus } from './enums.ts';
import { isMultipleDayEvent } from './eventDays.ts';
import { isCanceledEvent, isRejectEvent, isTaskEvent } from './eventStatus.ts';
import type { EventInstance, NavModel } from './types.ts';

function getSourceName(navModel: NavModel | undefined, myOpenId: string): string | undefined {
  if (navModel?.type === CalendarNavType.MAC) return t('pc_pall_calendar_nav_local');
  return navModel?.model.folderId === myOpenId ? undefined : navModel?.model.name;
}

/** Names the shared or local calendar that an event comes from; empty for the user's own. */
export function getSourceString(navModel: NavModel | undefined, myOpenId: string): string {
  const name = getSourceName(navModel, myOpenId);
  return name ? t('pw_pall_from_share_mail_event_at', { value1: name }) : '';
}

export function getFormatTimeByEvent(event: EventInstance): string {
  if (event.allDay) return t('pc_caelndar_schedule_card_all_day');
  const end = formatEventClock(event.end);
  if (isTaskEvent(event)) return end + t('pc_pall_summary_block_lable');
  return `${formatEventClock(event.start)}-${end}`;
}

export function getDatedTimeText(event: EventInstance): string {
  if (event.allDay) return formatInviteTimeForAllDay(event.start, event.end);
  if (isTaskEvent(event)) return formatBlockTime(event.end);
  return formatCalendarTime(kitDate(event.start), kitDate(event.end));
}

/** What a line through the title tells those who see it; empty for an event that takes place. */
function getCalledOffText(event: EventInstance): string {
  if (isCanceledEvent(event)) return t('pw_pall_calendar_meeting_cancelled');
  return isRejectEvent(event) ? t('pw_pall_calendar_meeting_refused') : '';
}

/** For screen readers, which read it after the title. */
export const getEventDescription = (event: EventInstance, time = getDatedTimeText(event)) =>
  [getCalledOffText(event), time].filter(Boolean).join(', ');

/** Has the whole title, and the dates of an event that lasts longer than the day it is shown on. */
export function getEventTooltip(event: EventInstance, title: string): string {
  const time = isMultipleDayEvent(event) ? getDatedTimeText(event) : getFormatTimeByEvent(event);
  return [title, time, event.location || event.extension?.roomName].filter(Boolean).join('\n');
}

export function getBtnTextBySelfStatus(status: EventResponseStatus) {
  const { NotResponded, Accepted, Declined } = EventResponseStatus;
  if (status !== NotResponded && status !== Accepted && status !== Declined) {
    return { acceptText: '', refuseText: '' };
  }
  return {
    acceptText: t(`pw_pall_calendar_meeting_${status === Accepted ? 'accepted' : 'accept'}`),
    refuseText: t(`pw_pall_calendar_meeting_${status === Declined ? 'refused' : 'refuse'}`),
  };
}
