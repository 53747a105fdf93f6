import type { MailReplyForwardStatus, MailSendStatus } from 'corvane-interface';

/** A user as lists and mails show them. */
export interface IUserProfile {
  email: string;
  /** As the mail or the service returns it; may be empty. */
  name: string;
  displayEmail: string;
  displayName: string;
  avatarAddr?: string;
}

/** A user as the API gateway writes them. */
export type MailPerson = Pick<IUserProfile, 'email'> & { name?: string };

/** How the service wants someone to be shown. */
export type ShownProfile = Pick<IUserProfile, 'displayName' | 'displayEmail'>;

/** A mail's extra data of the service, with its private headers. */
export type ClientExtraInfo = Readonly<Record<string, unknown>>;

/** What a mail shows everywhere, in lists and in full. */
interface MailHead {
  /** Stays the same when the mail moves. */
  id: string;
  /** Changes when the mail moves to another folder. */
  mailId: string;
  sessionId?: string;
  folderId: string;
  read: boolean;
  tagList: string[];
  status?: MailReplyForwardStatus;
  from: IUserProfile;
  summary: string;
  timestamp: number;
  /** Present for mail that the user sent. */
  sendStatus?: MailSendStatus;
  clientExtraInfo: ClientExtraInfo;
  endToEndEncrypted?: boolean;
}

/** One row of a mail list. */
export interface MailListItem
  extends MailHead,
    Pick<IMailData, 'timingSendTime' | 'confidentialityForSave'> {
  /** Present for invitations and the responses to them. */
  calendar?: { method?: string };
  subject: string;
  to?: IUserProfile[];
  /** The summary with the found words marked, where there are any. */
  encMarkedSummary?: string;
  hasAttach?: boolean;
  highPriority?: boolean;
}

/** One row of a conversation list. */
export interface SessionListItem {
  /** The conversation's id. */
  id: string;
  subject: string;
  summary: string;
  /** The time of the latest change. */
  timestamp: number;
  totalCount: number;
  tagList: string[];
  from: IUserProfile[];
  read: boolean;
  highPriority: boolean;
  status: MailReplyForwardStatus;
  hasAttach: boolean;
  /** Present when the latest mail is an invitation, a response or a cancellation. */
  calendarMethod?: string;
  session: true;
  /** Whether the latest mail is. */
  endToEndEncrypted?: boolean;
  /** How many of the conversation's mails each folder holds. */
  everyFolderCount: Record<string, number>;
  clientExtraInfo: { avatarRcp?: IUserProfile };
}

/** A mail with everything that a reader shows. */
export interface IMailData extends MailHead {
  /** Present when the mail replies to another. */
  replyMessageId?: string;
  subject?: string;
  /** The mailbox that sent the mail, when it is not the author's. */
  sender?: IUserProfile;
  /** The envelope sender, when it differs from both `from` and `sender`. */
  mailFrom?: string;
  /** When a scheduled mail will be sent, as wall-clock time in the zone `tzId`. */
  timingSendTime?: Record<'y' | 'm' | 'd' | 'hr' | 'min' | 'sec', number> & { tzId: string };
  replyto?: IUserProfile[];
  to?: IUserProfile[];
  cc?: IUserProfile[];
  bcc?: IUserProfile[];
  separatedSend?: boolean;
  messageId?: string;
  /** The mailbox that holds the mail. */
  owner?: string;
  body?: string;
  html: boolean;
  attachList?: AttachmentEntry[];
  bigAttachList?: BigAttachmentEntry[];
  confidentialityForSave?: {
    confidentialMode?: boolean;
    operationForbidden?: boolean;
    expiresInDays?: number;
    passwordProtected?: boolean;
  };
  /** The outcome of checking an S/MIME mail. A good signature is "valid", a good decryption "success". */
  smime?: {
    signStatus?: string;
    signer?: MailPerson;
    decryptedStatus?: string;
  };
  /** Why an end-to-end encrypted mail comes without its text. */
  decryptionFailureCode?: string;
  requireReceipt?: boolean;
  highPriority?: boolean;
  /** The invitation, or the response to one, that the mail carries. */
  calendar?: { method: string; event: Readonly<Record<string, unknown>> };
  /** Present while the sender still waits for a read receipt. */
  receipt?: unknown;
}

/** A conversation with all its mails. */
export interface SessionDetail {
  mailList: IMailData[];
  read?: boolean;
  summary: string;
}

/** One attachment of a mail or event. */
export interface AttachmentEntry {
  attachmentId: string;
  /** The object that holds the attachment, such as a mail by its `mailId`. */
  objectId: string;
  /** "mail" for a mail's attachment. */
  objectType: string;
  owner: string;
  fileName: string;
  size: number;
  /** Empty for an attachment that the service keeps. */
  tempUrl?: string;
  /** Set for a picture that the body shows. */
  contentId?: string;
  /** Where the file can be downloaded. */
  downloadUrl?: string;
  /** The id that the client gave a file of a draft. */
  clientId?: string;
  /** For a received confidential mail: the recipient's own mail, which grants access. */
  clientExtraInfo?: { confidentialityDelegate?: { mailId: string; owner: string } };
  /** The key of an end-to-end encrypted attachment. */
  encryptKey?: string;
}

/** A file that a mail links to: by `downloadUrl` once it is sent, as a drive item in a draft. */
export interface BigAttachmentEntry {
  fileName: string;
  size: number;
  downloadUrl?: string;
  /** The id of the drive item. */
  attachmentId?: string;
  owner?: string;
  /** The drive's storage type. */
  objectType?: string;
}
