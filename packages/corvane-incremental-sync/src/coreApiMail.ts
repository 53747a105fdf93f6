export interface CoreApiRecipient {
  alias?: string;
  address: string;
}

export interface CoreApiAttachment {
  id: string;
  name: string;
  size: number;
  /** Set for inline resources. */
  contentId?: string;
  extHeaders?: Record<string, string>;
}

/** A file that a mail links to: by `downloadUrl` once it is sent, as a drive item in a draft. */
export interface CoreApiBigAttachment {
  fileName: string;
  size: number;
  downloadUrl?: string;
  attachmentId?: string;
  owner?: string;
  objectType?: string;
}

/** A wall-clock time; `month` runs from 1 to 12. */
export interface CoreApiDateTime {
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
  tzId?: string;
}

export interface CoreApiDuration {
  week?: number;
  day?: number;
  hour?: number;
  minute?: number;
  second?: number;
  /** True for a positive duration. */
  sign?: boolean;
}

export interface CoreApiRecurrenceRule {
  freq: string;
  interval?: number;
  until?: number;
  count?: number;
  weekStart?: string;
  byMonthListOfYear?: number[];
  byDayListOfMonth?: number[];
  byDayListOfWeek?: { number?: number; weekday: string }[];
  bySetPosList?: number[];
}

export interface CoreApiTimeZoneRule {
  tzoffsetFrom: number;
  tzoffsetTo: number;
  dtStart: CoreApiDateTime;
  recurRuleList?: CoreApiRecurrenceRule[];
}

export interface CoreApiTimeZone {
  tzId: string;
  daylightcList?: CoreApiTimeZoneRule[];
  standardcList?: CoreApiTimeZoneRule[];
}

/** An invitation. Apart from the event's times, it has the web-mail server's shape. */
export interface CoreApiCalendar {
  method: string;
  /** The revisions of the event, each with its HTML description. */
  eventList?: { sequence: number; body?: string }[];
  event: {
    dtStart?: CoreApiDateTime;
    duration?: CoreApiDuration;
    rrule?: CoreApiRecurrenceRule;
    vtimezone?: CoreApiTimeZone;
    time?: { timeZone?: { id?: string; offset?: number }; [field: string]: unknown };
    [field: string]: unknown;
  };
  [field: string]: unknown;
}

export interface CoreApiMail {
  /** The mail id that pages use; it changes when the mail moves. */
  itemId: string;
  folderId: string;
  mailfrom?: string;
  from: CoreApiRecipient;
  to?: CoreApiRecipient[];
  cc?: CoreApiRecipient[];
  bcc?: CoreApiRecipient[];
  sender?: CoreApiRecipient;
  replyTos?: CoreApiRecipient[];
  subject?: string;
  summary?: string;
  bodyHTML?: string;
  bodyPlain?: string;
  html?: boolean;
  read: boolean;
  messageId: string;
  sessionId: string;
  forwarded: boolean;
  replied: boolean;
  priority: number;
  date: number;
  extendHeaders?: Record<string, string>;
  attachList?: CoreApiAttachment[];
  bigAttachList?: CoreApiBigAttachment[];
  resourceList?: CoreApiAttachment[];
  /** Holds `stableId`, `receipt_list` and S/MIME information, among others. */
  extData?: Record<string, unknown>;
  separatedSend?: boolean;
  tags?: string[];
  flag: string;
  calendar?: CoreApiCalendar;
  sentStatus?: string;
  isTimingSend?: string;
  revokeStatus?: string;
  confidentialityForSave?: { confidentialMode?: boolean; operationForbidden?: boolean };
  confidentialOwnerMailId?: string;
  confidentialOwner?: string;
}

/** A deletion carries only the id, and a modification may carry only what changed. */
export type MailItem = Partial<CoreApiMail> & { itemId: string; action: number };
