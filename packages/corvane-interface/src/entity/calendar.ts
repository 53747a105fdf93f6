import type { ValueOf } from '../utils/valueOf.ts';

/** The status of an event in records. */
export const CalendarEventStatus = { Cancelled: 'Cancelled', Confirmed: 'Confirmed' } as const;
export type CalendarEventStatus = ValueOf<typeof CalendarEventStatus>;

/** What an invitation mail requests or tells, after RFC 5546. */
export const CalendarEventMethod = {
  Request: 'REQUEST',
  Reply: 'REPLY',
  Cancel: 'CANCEL',
  Publish: 'PUBLISH',
  Add: 'ADD',
  Refresh: 'REFRESH',
  Counter: 'COUNTER',
  DeclineCounter: 'DECLINECOUNTER',
} as const;
export type CalendarEventMethod = ValueOf<typeof CalendarEventMethod>;

/** The response of an attendee, after RFC 5545. */
export const CalendarReplyEventActionType = {
  Declined: 'DECLINED',
  Tentative: 'TENTATIVE',
  Accepted: 'ACCEPTED',
  NeedsAction: 'NEEDS-ACTION',
} as const;
export type CalendarReplyEventActionType = ValueOf<typeof CalendarReplyEventActionType>;

/** What somebody may do with a calendar that is shared with them. */
export const CalendarFolderPermission = {
  Forbidden: '-',
  CalendarFreeBusy: '0',
  CalendarReadOnly: '1',
  CalendarReadWrite: '2',
} as const;
export type CalendarFolderPermission = ValueOf<typeof CalendarFolderPermission>;

/** How often an event comes back. */
export const CalendarEventRecurrenceRuleFreq = {
  Daily: 'DAILY',
  Weekly: 'WEEKLY',
  Monthly: 'MONTHLY',
  Yearly: 'YEARLY',
} as const;
export type CalendarEventRecurrenceRuleFreq = ValueOf<typeof CalendarEventRecurrenceRuleFreq>;

/** One cell of a free/busy grid; a holiday is any time out of office. */
export const CalendarFreeBusyPeriodType = { NONE: 0, FREE: 1, BUSY: 10, HOLIDAY: 12 } as const;
export type CalendarFreeBusyPeriodType = ValueOf<typeof CalendarFreeBusyPeriodType>;

/** The id of everybody's own default calendar. */
export const DefaultCalendarFolderId = '1';

/** Where an event keeps the data of its online meeting. */
export const onlineMeetingMetaKey = 'x-tervix-onlineMeetingMeta';

/** Starts the id of an event in a shared calendar: "share:", 3 digits, ":", the owner, ":", the id. */
export const sharedEventIdPrefix = 'share:';
