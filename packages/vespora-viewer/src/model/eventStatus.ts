/*
 * Answers yes-or-no questions about an event from its status fields, for sorting, texts and
 * display. Small predicates build on each other: most of the later ones start from whether the
 * event is normal, so a draft is neither a task nor called off. Visibility also needs the event's
 * calendar, which is looked up by `navId`.
 */
import { dates } from 'pall-calendar';
import {
  CalendarNavType,
  CalendarTypeEnum,
  CalendarViewEventTypeEnum,
  EventResponseStatus,
  EventStatus,
  PallFinishStatus,
  PersonScheduleTagEnum,
  PrivilegeEnum,
} from './enums.ts';
import type { EventInstance, NavCache, NavModel } from './types.ts';

export const isNormalEvent = ({ eventType }: EventInstance) =>
  eventType === CalendarViewEventTypeEnum.NORMAL;

export const isCanceledEvent = ({ status }: EventInstance) => status === EventStatus.cancelled;

export const isRejectEvent = ({ selfStatus }: EventInstance) =>
  selfStatus === EventResponseStatus.Declined;

export const isUnResponseEvent = (event: EventInstance) =>
  event.selfStatus === EventResponseStatus.NotResponded && !isCanceledEvent(event);

export const isTaskEvent = (event: EventInstance) => isNormalEvent(event) && !!event.isTbTask;

/**
 * The state is looked up for one user, so a task that others have finished stays open for this
 * one. A missing entry counts as unfinished.
 */
export const isFinishTaskEvent = (event: EventInstance, myOpenId: string) =>
  isTaskEvent(event) && event.finishStatus?.[myOpenId] === PallFinishStatus.FINISH;

const isCalledOff = (event: EventInstance) =>
  isNormalEvent(event) && (isRejectEvent(event) || isCanceledEvent(event));

/** Whether the event takes up the user's own time, and so can conflict. */
export const isMyNormalEvent = (event: EventInstance) =>
  isNormalEvent(event) &&
  !(event.allDay || event.isShareFolder || isTaskEvent(event) || isCalledOff(event));

/**
 * Without attendees this holds too, since `every` is true for an empty list.
 */
export const isPersonalEvent = ({ attendeeIds = [], senderId }: EventInstance) =>
  attendeeIds.every((id) => id === senderId);

/**
 * Events of subscribed calendars get no line, even when they are cancelled or declined.
 */
export const isLineThroughEvent = (event: EventInstance) =>
  event.type === CalendarTypeEnum.DEFAULT && isCalledOff(event);

export const isLessThanOneHour = ({ start, end }: EventInstance) =>
  dates.diff(start, end, 'hours') < 1;

/** Someone who only sees free and busy times has no use for events that free the time. */
export function isHiddenShareCalendar(event: EventInstance, navModel?: NavModel): boolean {
  return (
    !!event.isShareFolder &&
    isCalledOff(event) &&
    navModel?.type === CalendarNavType.NORMAL &&
    navModel.model.privilege === PrivilegeEnum.VIEW_FREE_BUSY
  );
}

export function isShowInCalendar(event: EventInstance, navCache: NavCache): boolean {
  // A draft shows before any calendar is looked up, so it needs no entry in the cache.
  if (event.eventType === CalendarViewEventTypeEnum.DRAFT) return true;
  const navModel = navCache.get(event.navId);
  // An event whose calendar is unknown or unchecked stays hidden.
  return !!navModel?.checked && !isHiddenShareCalendar(event, navModel);
}

/** Whether the card offers to cancel the event rather than to delete it. */
export function canBeCanceledForEvent(event: EventInstance, myOpenId: string): boolean {
  // The answer depends on the clock: once the event has ended, it turns false without any change
  // to the event.
  return (
    isNormalEvent(event) &&
    event.extension?.personScheduleTag !== PersonScheduleTagEnum.YES &&
    event.senderId === myOpenId &&
    !isCanceledEvent(event) &&
    event.end > new Date()
  );
}

export const toPallwickNavId = (userId: string) => `pallwick_${userId}`;
