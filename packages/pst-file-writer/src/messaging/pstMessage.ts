import type { AttachmentSource } from '../ndb/attachmentSource.ts';

/** A person or list that a mail names. */
export interface PstMailbox {
  name?: string | undefined;
  emailAddress: string;
}

interface PstAttachmentBase {
  filename?: string | undefined;
  source: AttachmentSource;
}

/** A file that comes with a mail. */
export interface PstOrdinaryAttachment extends PstAttachmentBase {
  kind: 'ordinary';
  /** A bare media type, without parameters. */
  mimeType?: string | undefined;
}

/** An image that the HTML body shows; the body refers to it as "cid:" and its `contentId`. */
export interface PstInlineImage extends PstAttachmentBase {
  kind: 'inline-image';
  mimeType: string;
  contentId: string;
}

export type PstAttachment = PstOrdinaryAttachment | PstInlineImage;

/** A mail to be written. */
export interface PstMessage {
  subject: string;
  textBody?: string | undefined;
  htmlBody?: string | undefined;
  attachments: readonly PstAttachment[];
  from?: PstMailbox | undefined;
  sender?: PstMailbox | undefined;
  to?: readonly PstMailbox[] | undefined;
  cc?: readonly PstMailbox[] | undefined;
  bcc?: readonly PstMailbox[] | undefined;
  replyTo?: readonly PstMailbox[] | undefined;
  internetMessageId?: string | undefined;
  sentAt?: Date | undefined;
  receivedAt?: Date | undefined;
  /** An absent value counts as unread. */
  isRead?: boolean | undefined;
  importance?: 'low' | 'normal' | 'high' | undefined;
}
