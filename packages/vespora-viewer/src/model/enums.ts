/**
 * Holds the constants of the calendar model, each as an object and a type of the same name, so
 * that one import serves both values and annotations. The numeric ones pass through `numericEnum`,
 * which also lets a name be looked up by its number. The others are plain objects of strings,
 * whose types are the unions of their values.
 */
type ValueOf<Members> = Members[keyof Members];

/** Adds the mapping from each value back to its name. */
export function numericEnum<const Members extends Record<string, number>>(members: Members) {
  // Values must be distinct: if two members shared one, the later name would replace the earlier.
  const names = Object.fromEntries(Object.entries(members).map(([name, value]) => [value, name]));
  // Both directions end up in one object: `PrivilegeEnum.SUPPORT_EDIT` is 10 and
  // `PrivilegeEnum[10]` is "SUPPORT_EDIT". Listing its keys therefore yields names and numbers
  // alike.
  return Object.assign(names as Record<ValueOf<Members>, keyof Members>, members);
}

/**
 * The object's values include the names from the reverse mapping; keeping just the numbers leaves
 * the union of real members.
 */
export type NumericValue<Enum> = Extract<ValueOf<Enum>, number>;

/** The user's right on a calendar or an event. */
export const PrivilegeEnum = numericEnum({
  UNKNOWN: -1,
  NO_PERMISSION: 0,
  VIEW_FREE_BUSY: 1,
  SCHEDULE_VIEW: 2,
  SCHEDULE_VIEW_DETAIL: 5,
  SUPPORT_EDIT: 10,
  SUBSCRIBE_MANAGE: 20,
});
export type PrivilegeEnum = NumericValue<typeof PrivilegeEnum>;

/** The application in which an event was made. */
export const CalendarSourceEnum = numericEnum({
  PALL: 1,
  CHAT: 2,
  TASK: 3,
  REMINDER: 4,
  APPROVAL: 5,
  ATTENDANCE: 6,
  MAIL: 7,
  CONFERENCE: 8,
  LIVE_STREAM: 9,
  PROJECT: 10,
  TRAVEL: 11,
  SUBSCRIPTION: 12,
  OPEN_API: 13,
  OTHER: 88,
});
export type CalendarSourceEnum = NumericValue<typeof CalendarSourceEnum>;

/**
 * Kept per user in an event's `finishStatus`. `isFinishTaskEvent` accepts FINISH alone, so a task
 * whose invitation was cancelled doesn't count as finished.
 */
export const PallFinishStatus = numericEnum({
  INIT: 0,
  UNFINISH: 1,
  FINISH: 2,
  INVITATION_CANCELED: 3,
});
export type PallFinishStatus = NumericValue<typeof PallFinishStatus>;

export const IUnitOfTimeEnum = {
  YEAR: 'year',
  MONTH: 'month',
  WEEK: 'week',
  DAY: 'day',
  DATE: 'date',
  HOUR: 'hour',
  MINUTE: 'minute',
  SECOND: 'second',
} as const;
export type IUnitOfTimeEnum = ValueOf<typeof IUnitOfTimeEnum>;

export const IRecurRuleModelFreq = {
  SECONDLY: 'SECONDLY',
  MINUTELY: 'MINUTELY',
  HOURLY: 'HOURLY',
  DAILY: 'DAILY',
  WEEKLY: 'WEEKLY',
  MONTHLY: 'MONTHLY',
  YEARLY: 'YEARLY',
} as const;
export type IRecurRuleModelFreq = ValueOf<typeof IRecurRuleModelFreq>;

export const CalendarViewMode = {
  MONTH: 'month',
  WEEK: 'week',
  DAY: 'day',
  AGENDA: 'agenda',
} as const;
export type CalendarViewMode = ValueOf<typeof CalendarViewMode>;

/** A calendar of the service, or a local one of the user's computer. */
export const CalendarNavType = { NORMAL: 'normal', MAC: 'mac' } as const;
export type CalendarNavType = ValueOf<typeof CalendarNavType>;

/** An event of the host, or the unsaved one that a selection made. */
export const CalendarViewEventTypeEnum = { NORMAL: 'normal', DRAFT: 'draft' } as const;
export type CalendarViewEventTypeEnum = ValueOf<typeof CalendarViewEventTypeEnum>;

export const CalendarTypeEnum = { DEFAULT: 'default', SUBSCRIBED: 'subscribed' } as const;
export type CalendarTypeEnum = ValueOf<typeof CalendarTypeEnum>;

export const EventStatus = { confirmed: 'confirmed', cancelled: 'cancelled' } as const;
export type EventStatus = ValueOf<typeof EventStatus>;

/**
 * `getBtnTextBySelfStatus` has no button texts for a tentative answer and returns empty strings.
 */
export const EventResponseStatus = {
  NotResponded: 'notResponded',
  Accepted: 'accepted',
  Tentative: 'tentative',
  Declined: 'declined',
} as const;
export type EventResponseStatus = ValueOf<typeof EventResponseStatus>;

export const PersonScheduleTagEnum = { YES: 'yes', NO: 'no' } as const;
export type PersonScheduleTagEnum = ValueOf<typeof PersonScheduleTagEnum>;

export const CalendarShareTypeEnum = { RECEIVER: 'receiver', OTHER: 'other' } as const;
export type CalendarShareTypeEnum = ValueOf<typeof CalendarShareTypeEnum>;

/**
 * The value of PREVIOUS is "PREV", so compare with the member and not with its name.
 */
export const NavEnum = { TODAY: 'TODAY', PREVIOUS: 'PREV', NEXT: 'NEXT' } as const;
export type NavEnum = ValueOf<typeof NavEnum>;
