import type { EitherResult } from 'corvane-err-utils';
import type {
  CalendarEventMethod,
  CalendarEventRecurrenceRuleFreq,
  CalendarEventStatus,
  CalendarFolderPermission,
  CalendarReplyEventActionType,
} from 'corvane-interface';
import type {
  AttachmentEntry,
  BigAttachmentEntry,
  CalendarShareEntry,
  OnlineMeetingMeta,
  RpcCalendarEvent,
  RpcEventAttendee,
} from 'corvane-request-routes';
import type { SafeTzDstRule } from 'corvane-utils';
import type { ExternalAttachment } from '../mail/compose/attachments/mailAttachment.ts';

export interface CalendarFolder {
  id: string;
  name: string;
  color: string;
  /** Whether the calendar's events are shown. */
  selected: boolean;
  /** Whether the calendar belongs to another user. */
  isShared: boolean;
  /** That user's email address. */
  ownerEmail?: string;
  /** The user's own permission. */
  permisson: CalendarFolderPermission;
  pallCalendar?: boolean;
  /** Applies to everyone who is not in `shareACLList`. */
  defaultSharePermission: CalendarFolderPermission;
  shareACLList: readonly CalendarShareEntry[];
}

/** Weekdays run from 0 for Sunday to 6 for Saturday. */
export interface RecurrenceRule {
  freq: CalendarEventRecurrenceRuleFreq;
  /** What the user chose: "every working day" is a weekly rule with a daily `userFreq`. */
  userFreq?: CalendarEventRecurrenceRuleFreq;
  interval: number;
  weekStart: number;
  count?: number;
  /** An instant on the last day on which an occurrence may start, in the event's zone. */
  until?: number;
  /** An `nth` of 0 means every such weekday. */
  byWeekdayList?: { weekday: number; nth: number }[];
  byMonthDayList?: number[];
  byMonthList?: number[];
  bySetPos?: number[];
}

export interface EventTimeZone {
  timeZoneId: string;
  utcOffsetMinutes: number;
  dstRule?: SafeTzDstRule;
}

/** Instants are epoch milliseconds. */
export interface SDKEventTime {
  start: number;
  /** For an all-day event, the last second of its last day in `timeZone`. */
  end: number;
  allDay: boolean;
  timeZone: EventTimeZone;
  /** Only a series has a rule; its occurrences don't. */
  recurrenceRule?: RecurrenceRule;
}

export type CalendarEventReminder =
  { state: 'unknown' | 'disabled' } | { state: 'enabled'; minutesBeforeStart: number };

export type EventAttendee = RpcEventAttendee;

export interface CalendarEvent extends SDKEventTime {
  id: string;
  /** Shared by a series and its occurrences, and the id under which the series loads. */
  primaryId: string;
  legacyItemId?: string;
  /** The same in every attendee's calendar. */
  uid: string;
  folderId: string;
  /** The email address of the calendar's owner. */
  owner?: string;
  subject: string;
  location: string;
  status: CalendarEventStatus;
  /** "PUBLISH" marks an appointment, as opposed to a meeting. */
  method: CalendarEventMethod;
  organizer?: EventAttendee;
  /** Whether the calendar's owner organizes the event. */
  isOrganizer: boolean;
  required: readonly EventAttendee[];
  optional: readonly EventAttendee[];
  meetingRooms: readonly EventAttendee[];
  /** Absent counts as "NEEDS-ACTION". */
  replyStatus?: CalendarReplyEventActionType;
  reminder: CalendarEventReminder;
  /** When the reminder is due. Absent once it has been dismissed. */
  notifyTime?: number;
  tagIds: readonly string[];
  recurrenceId?: string;
  /** True for a series and for its occurrences. */
  isRecurrenceEvent: boolean;
  clientExtraInfo: { encFullDisplayWhen?: string };
  onlineMeeting?: EitherResult<OnlineMeetingMeta>;
}

export interface CalendarEventDetail extends CalendarEvent {
  /** Each change of the event raises it. */
  sequence?: number;
  /** The reminders as the service has them, which can say more than `reminder`. */
  alarmList?: RpcCalendarEvent['alarmList'];
  body: { content: string; html: boolean };
  attachList: readonly AttachmentEntry[];
  bigAttachList: readonly BigAttachmentEntry[];
  externalAttachments?: readonly ExternalAttachment[];
}

/** One event or occurrence, or a whole series. */
export type CalendarEventTarget =
  { eventId: string; primaryId?: undefined } | { primaryId: string; eventId?: undefined };
