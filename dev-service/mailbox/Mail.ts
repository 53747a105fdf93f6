import type { CorvaneMailSendStatus } from 'corvane-interface';
import type { BigAttachmentEntry, IMailData } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';

/** A file that a mail carries. */
export interface MailAttachment {
  id: string;
  name: string;
  size: number;
  /** The file's content in the file store. */
  fileId: number;
  /** The stored content is a pattern that repeats up to `size`. */
  isGenerated?: boolean;
  /** Set for pictures that the body shows by this id. */
  contentId?: string;
  /** The sender's headers for this file, such as the id of its key. */
  extHeaders?: Record<string, string>;
}

/** What became of a sent mail at one recipient. */
export interface Delivery {
  recipient: Person;
  status: CorvaneMailSendStatus;
  time: number;
}

/** What a mail says and carries, apart from its body. */
export interface MailContent {
  from: Person;
  /** The mailbox that sent the mail, when it is not the author's. */
  sender?: Person;
  replyTo?: Person[];
  to: Person[];
  cc: Person[];
  bcc: Person[];
  subject: string;
  messageId: string;
  isHtml: boolean;
  attachments: MailAttachment[];
  bigAttachments?: BigAttachmentEntry[];
  confidentiality?: IMailData['confidentialityForSave'];
  /** On a received mail with a password: the sender's own copy, which holds the files. */
  confidentialCopy?: { owner: string; mailId: string };
  /** The service's private headers, by name. */
  headers?: Record<string, string>;
  /** What the sender's client says of the mail to the recipients' clients, by name. */
  extData?: Record<string, string>;
  calendar?: { method: string; event: Record<string, unknown>; [field: string]: unknown };
  asksForReceipt?: boolean;
  highPriority?: boolean;
  separatedSend?: boolean;
  /** On sent mail only. */
  deliveries?: Delivery[];
}

/** A mail in its folder. */
export interface Mail extends MailContent {
  /** Stays the same wherever the mail goes. */
  id: number;
  /** Names the mail in its present folder; changes with every move. */
  mailId: string;
  folderId: string;
  sessionId: string;
  date: number;
  isRead: boolean;
  isReplied: boolean;
  isForwarded: boolean;
  tagIds: string[];
  summary: string;
}

/** A mail before it has a place in the mailbox. */
export interface NewMail extends MailContent {
  folderId: string;
  body: string;
  date: number;
  /** The conversation that the mail continues; a new one when absent. */
  sessionId?: string;
  isRead?: boolean;
  tagIds?: string[];
}
