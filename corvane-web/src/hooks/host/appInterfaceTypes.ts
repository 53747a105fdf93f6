export type MailItemReference =
  | { type: 'mail'; mailId: string }
  | {
      type: 'session';
      sessionId: string;
      /** The mail of the conversation to scroll to. */
      locatedMailId?: string;
    };

export type ComposeRecipient = { name: string; email: string };

export type ComposeStart = {
  to?: readonly ComposeRecipient[];
  cc?: readonly ComposeRecipient[];
  bcc?: readonly ComposeRecipient[];
  subject?: string;
  body?: { content: string; contentType: 'html' };
  attachments?: readonly unknown[];
};

/** A mail given by its content, because the service has no id for it. */
export type MailDataMessage = {
  subject?: string;
  toRecipients?: readonly ComposeRecipient[];
  ccRecipients?: readonly ComposeRecipient[];
  replyTo?: readonly ComposeRecipient[];
  body?: { content: string; contentType: 'html' | 'text' };
  attachments?: readonly { name: string; data: Blob }[];
};

type ReplyRequest = { mailId: string; replyAll: boolean; withAttachments?: boolean };

/** A mail with the character set that its reader chose. */
type MailWithCharset = { mailId: string; charset?: string };

export type MailInterface = {
  showMailDetail: (item: MailItemReference) => void;
  showMailList?: (options?: { state: { navInfo: string; mailListFilterMode?: string } }) => void;
  showAuditList?: () => void;
  startCompose?: (start: ComposeStart) => void;
  startComposeFromDraft?: (draftMailId: string, accountId?: string) => void;
  replyMail: (request: ReplyRequest) => void;
  quickReply?: (request: { mailId: string; replyAll: boolean }) => Promise<{ isSuccess: boolean }>;
  forwardMail: (mailId: string) => void;
  forwardMailAsAttachment: (items: {
    type: MailItemReference['type'];
    ids: readonly string[];
  }) => void;
  forwardMailAttachments?: (attachments: readonly { attachmentId: string }[]) => void;
  sendAll: (mailId: string) => void;
  sendAgain?: (mailId: string) => void;
  printMail?: (mail: MailWithCharset) => void;
  viewMailSource: (mail: MailWithCharset) => void;
  openPopupWindow?: (item: { type: MailItemReference['type']; id: string }) => void;
  /** Takes a compose model of the account's mail SDK. */
  composeInPopupWindow?: (composeModel: unknown) => void;
  replyMailWithMailData?: (mail: MailDataMessage) => void;
  replyAllMailWithMailData?: (mail: MailDataMessage) => void;
  forwardMailWithMailData?: (mail: MailDataMessage) => void;
};

export type CalendarInterface = {
  showCalendar: () => void;
  showEventDetail?: (eventId: string) => void;
  openCalendarEventDetailTab?: (eventId: string) => void;
  openComposeEvent?: (defaults?: object) => void;
  openEditEvent?: (event: object) => void;
  /** `eventInfo` is what the caller may already know about an event in the mail. */
  createEventFromMail?: (source: { mailId: string; eventInfo?: object }) => void;
};

export type PeopleListReference = {
  navType:
    | 'directory'
    | 'shared-contacts'
    | 'mail-group'
    | 'contacts'
    | 'meeting-room'
    | 'vip-contacts'
    | 'recent-recipients';
  listId: string;
};

/**
 * What the host lets a feature open or start. A feature whose optional member is missing hides its
 * entry; the host shows failures itself.
 */
export type AppInterface = {
  mail: MailInterface;
  calendar: CalendarInterface;
  people: {
    editContact?: (contact: { contactId: string }) => void;
    showPeopleList?: (list: PeopleListReference) => void;
  };
  settings: {
    openSetting?: (page?: { menuId: string }) => void;
    logout?: () => void;
  };
  quarantine?: {
    /** Opens the quarantine of a managed mailbox, or of the user's own. */
    openQuarantine?: (mailboxAddress?: string) => void;
  };
};
