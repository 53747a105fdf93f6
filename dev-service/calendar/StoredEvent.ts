import type { CalendarReplyEventActionType, RpcCalendarEventStatus } from 'corvane-interface';
import type { BigAttachmentEntry, RpcEventTime } from 'corvane-request-routes';
import type { MailAttachment } from '../mailbox/Mail.ts';

export interface Attendee {
  email: string;
  displayName: string;
}

/** What all attendees' copies of an event have in common. */
export interface EventContent {
  method: 'PUBLISH' | 'REQUEST';
  status: RpcCalendarEventStatus;
  subject: string;
  location: string;
  body: string;
  html: boolean;
  time: RpcEventTime;
  organizer: Attendee;
  /** The delegate who invites on the organizer's behalf. */
  sender?: Attendee;
  required: Attendee[];
  optional: Attendee[];
  meetingRoom: Attendee[];
  attachments: MailAttachment[];
  bigAttachList: BigAttachmentEntry[];
  newExtend: Record<string, string>;
  /** How the time shows in free/busy; "busy" when absent. */
  showAs?: 'free' | 'oof';
}

/** Keyed by recurrence id, or by `wholeEvent`. */
type PerOccurrence<Value> = Record<string, Value>;

export const wholeEvent = '';

/** One calendar's copy of an event or a series. */
export interface StoredEvent {
  owner: string;
  uid: string;
  folderId: string;
  /** Whose calendar holds the organizer's copy. */
  master: string;
  seq: number;
  content: EventContent;
  /** Only the fields in which an occurrence differs from its series. */
  exceptions: PerOccurrence<Partial<EventContent>>;
  /** Occurrences of the series that its rule doesn't yield. */
  added?: string[];
  replies: PerOccurrence<Record<string, CalendarReplyEventActionType>>;
  /** Set when the owner is invited to these occurrences only. */
  only?: string[];
  /** What the owner keeps to themselves. */
  own: {
    /** Minutes before the start; null for no reminder. */
    alarms: PerOccurrence<number | null>;
    /** Applies while the reminder's regular time is `dueAt`; a null `notifyTime` is dismissed. */
    handled: PerOccurrence<{ dueAt: number; notifyTime: number | null }>;
    deleted: string[];
    tagIds: string[];
  };
}

/** An event, a whole series, or one occurrence of a series. */
export interface EventInstance {
  event: StoredEvent;
  /** `wholeEvent` unless this is an occurrence. */
  recurrenceId: string;
  content: EventContent;
}

export function createEvent(
  place: Pick<StoredEvent, 'owner' | 'uid' | 'folderId'>,
  content: Pick<EventContent, 'organizer' | 'time'> & Partial<EventContent>,
  alarmMinutes: number | null,
): StoredEvent {
  return {
    ...place,
    master: place.owner,
    seq: 0,
    exceptions: {},
    replies: {},
    content: {
      method: 'PUBLISH',
      status: 'CONFIRMED',
      subject: '',
      location: '',
      body: '',
      html: true,
      required: [],
      optional: [],
      meetingRoom: [],
      attachments: [],
      bigAttachList: [],
      newExtend: {},
      ...content,
    },
    own: { alarms: { [wholeEvent]: alarmMinutes }, handled: {}, deleted: [], tagIds: [] },
  };
}

export function attendeesOf({ required, optional, meetingRoom }: EventContent): Attendee[] {
  return [...required, ...optional, ...meetingRoom];
}

export function replyOf(
  { event, recurrenceId }: EventInstance,
  email: string,
): CalendarReplyEventActionType {
  const key = email.toLowerCase();
  if (key === event.master) return 'ACCEPTED';
  return event.replies[recurrenceId]?.[key] ?? event.replies[wholeEvent]?.[key] ?? 'NEEDS-ACTION';
}
