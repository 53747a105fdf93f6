import type { ValueOf } from 'corvane-interface';
import type { IMailData } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import type { AttachmentPayload, MailAttachment } from './attachments/mailAttachment.ts';

export type MailBodyContentType = 'html' | 'text';

export interface MailBody {
  contentType: MailBodyContentType;
  content: string;
}

export interface ConfidentialMailConfig {
  /** Recipients may not forward the mail or download its attachments. */
  operationForbidden: boolean;
  /** Days after sending until the mail can no longer be opened. Never, when absent. */
  expiresInDays?: number;
  passwordProtected?: boolean;
  /** Never stored with a draft or a backup: a reopened compose must ask for it again. */
  password?: string;
}

export interface SmimeSendMailConfig {
  signatureEnabled: boolean;
  encryptEnabled: boolean;
}

/** The mail as the user edits it. */
export interface ComposeMailData {
  /** Passed through to the service. */
  reference?: unknown;
  from?: Person;
  replyTo?: Person[];
  toRecipients: Person[];
  ccRecipients: Person[];
  bccRecipients: Person[];
  subject: string;
  body: MailBody;
  saveToSendFolder: boolean;
  /** Every recipient gets a copy that names nobody else. */
  separatedSend: boolean;
  highPriority: boolean;
  requireReceipt: boolean;
  /** Also notify the recipients in the chat service. */
  sendToIM: boolean;
  confidentialMailConfig?: ConfidentialMailConfig;
  /** Only the sender and the recipients can read the text and the attachments. */
  endToEndEncrypted?: boolean;
  /** What the user has chosen for this mail. Absent while the sender's defaults apply. */
  smimeChoice?: SmimeSendMailConfig;
  calendar?: NonNullable<IMailData['calendar']> & { id?: string };
  /** The server draft that this mail continues. */
  draftMailId?: string;
  /** The attachments that the compose started with. The current ones are in the uploader. */
  attachments?: MailAttachment[];
}

/** The mail as it is saved or sent. */
export interface SendMailData extends ComposeMailData {
  from: Person;
  attachments: AttachmentPayload[];
}

export const SendMailType = {
  NewMail: 'NEW_MAIL',
  ReplyMail: 'REPLY_MAIL',
  ForwardMail: 'FORWARD_MAIL',
  ForwardEvent: 'FORWARD_EVENT',
  ReplyEvent: 'REPLY_EVENT',
} as const;
export type SendMailType = ValueOf<typeof SendMailType>;

export type SendMailOption =
  | { type: typeof SendMailType.NewMail }
  | { type: typeof SendMailType.ReplyMail; replyMailId: string }
  | { type: typeof SendMailType.ForwardMail; forwardMailId: string }
  | { type: typeof SendMailType.ForwardEvent }
  | { type: typeof SendMailType.ReplyEvent };

export const ComposeMailModelSendMailStatus = {
  NotReady: 0,
  Ready: 1,
  Sending: 2,
  Done: 3,
} as const;
export type ComposeMailModelSendMailStatus = ValueOf<typeof ComposeMailModelSendMailStatus>;
