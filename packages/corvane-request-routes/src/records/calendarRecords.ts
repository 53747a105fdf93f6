import type {
  CalendarEventMethod,
  CalendarEventRecurrenceRuleFreq,
  CalendarFolderPermission,
  CalendarReplyEventActionType,
  RpcCalendarEventStatus,
} from 'corvane-interface';
import type { CorvaneDate, CorvaneDateTime, RawWsTimeZone } from 'corvane-utils';
import type { AttachmentEntry, BigAttachmentEntry, ShownProfile } from './mailRecords.ts';

export interface CalendarShareEntry {
  rcp: ShownProfile;
  perm: CalendarFolderPermission;
}

export interface RpcCalendarFolder {
  id: string;
  name: string;
  color?: string;
  selected: boolean;
  /** Present for another user's calendar. */
  storageDesc?: { owner: string; type: string };
  storagePerm: CalendarFolderPermission;
  pallCalendar?: boolean;
  shareInfo?: { defaultPerm?: CalendarFolderPermission | ''; aclList?: CalendarShareEntry[] };
}

interface RpcRecurrenceRuleBase {
  freq: CalendarEventRecurrenceRuleFreq;
  /** What the user chose: "every working day" is a weekly rule with a daily `userFreq`. */
  userFreq?: CalendarEventRecurrenceRuleFreq;
  interval: number;
  /** Weekdays run from 0 for Sunday to 6 for Saturday. */
  weekStart?: number;
  byWeekdayList?: { weekday: number; number?: number }[];
  byMonthList?: number[];
  bySetPos?: number[];
}

/** A rule as the service returns it. */
export interface RpcRecurrenceRule extends RpcRecurrenceRuleBase {
  hasCount?: boolean;
  computedCount?: number;
  hasUntil?: boolean;
  computedUntil?: CorvaneDate;
  byMonthdayList?: number[];
}

/** A rule as the service accepts it. */
export interface RpcRecurrenceRuleForCreate extends RpcRecurrenceRuleBase {
  count?: number;
  /** The last day on which an occurrence may start. */
  until?: CorvaneDate;
  byMonthDayList?: number[];
}

export interface RpcEventTime<Rule = RpcRecurrenceRule> {
  start: CorvaneDateTime;
  /** For an all-day event, the midnight after its last day. */
  end: CorvaneDateTime;
  allDay: boolean;
  recurrence?: boolean;
  recurrenceRule?: Rule;
  /** `offset` is in milliseconds. */
  timeZone: { id: string; offset: number; rawWsTimeZone?: RawWsTimeZone };
}

export interface RpcEventAttendee {
  email: string;
  displayName: string;
  partStat?: CalendarReplyEventActionType;
}

/** An event, a series or one occurrence. Lists leave out the body and the attachments. */
export interface RpcCalendarEvent {
  id: string;
  /** Shared by a series and its occurrences. */
  primaryId: string;
  legacyItemId?: string;
  uid?: string;
  folderId: string;
  /** The email address of the calendar's owner. */
  owner?: string;
  subject?: string;
  location?: string;
  status: RpcCalendarEventStatus;
  method: CalendarEventMethod;
  time: RpcEventTime;
  /** `duration` is the signed distance from the start in milliseconds. */
  alarmList?: { duration: number }[];
  notifyTime?: number;
  recurrenceId?: string;
  occurrence?: boolean;
  organizer?: RpcEventAttendee;
  /** Whether this is the organizer's copy of the event. */
  isOrganizer?: boolean;
  required?: RpcEventAttendee[];
  optional?: RpcEventAttendee[];
  meetingRoom?: RpcEventAttendee[];
  replyStatus?: CalendarReplyEventActionType;
  tagIds?: string[];
  seq?: number;
  private?: boolean;
  clientExtraInfo?: { encFullDisplayWhen?: string };
  /** Extension data, each value as JSON. */
  newExtend?: Record<string, string>;
  body?: string;
  html?: boolean;
  attachList?: AttachmentEntry[];
  bigAttachList?: BigAttachmentEntry[];
}

export interface ScheduleItem {
  startTime?: { time?: string };
  endTime?: { time?: string };
  /** "busy", "tentative", "free" or "oof" (out of office). */
  status: string;
}

export interface MeetingRoomCheckItem {
  recipient: ShownProfile;
  isValid: boolean;
  /** The first of the requested times at which the room is taken, in epoch milliseconds. */
  conflict?: { start: number; end: number };
}

export interface OnlineMeetingMeta {
  provider: string;
  meetingId: string;
  operatorEmail?: string;
  [field: string]: unknown;
}

export type OnlineMeetingCreationInput = {
  /** Repeating a request with the same id returns the same meeting. */
  requestId: string;
  provider: string;
  subject: string;
  startTimeMs: string;
  endTimeMs: string;
};

export interface CreatedOnlineMeeting {
  meta: OnlineMeetingMeta;
  /** The invitation block for the event's body. */
  bodyHtml: string;
  joinUrl: string;
}
