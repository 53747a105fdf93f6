import type { ValueOf } from 'corvane-interface';

/** The kinds of attachment of a mail being written. Local backups store these numbers. */
export const MailAttachmentType = {
  ForwardedNormalAttachment: 0,
  ForwardedBigAttachment: 1,
  TemporaryNormalAttachment: 2,
  NetDriveAttachment: 3,
  ExternalAttachment: 4,
  FileAttachment: 5,
} as const;
export type MailAttachmentType = ValueOf<typeof MailAttachmentType>;

interface InternalAttachmentBase {
  filename: string;
  size: number;
  /** The id of the attachment's entry in its compose. */
  clientId?: string;
}

/** Already on the server, in a forwarded mail or in the saved draft. */
export interface ForwardedNormalAttachment extends InternalAttachmentBase {
  type: typeof MailAttachmentType.ForwardedNormalAttachment;
  objectId: string;
  objectType: string;
  attachmentId: string;
  owner?: string;
  contentId?: string;
  encryptKey?: string;
}

/** A download link carried over from another mail. */
export interface ForwardedBigAttachment extends InternalAttachmentBase {
  type: typeof MailAttachmentType.ForwardedBigAttachment;
  downloadUrl: string;
}

/** Uploaded to the account's temporary storage. */
export interface TemporaryNormalAttachment extends InternalAttachmentBase {
  type: typeof MailAttachmentType.TemporaryNormalAttachment;
  tempUrl: string;
  encryptKey?: string;
}

export interface NetDriveAttachment extends InternalAttachmentBase {
  type: typeof MailAttachmentType.NetDriveAttachment;
  /** The id of the drive item. */
  attachmentId: string;
  owner: string;
  storageType: string;
}

/** Owned by an extension app. It travels inside the mail body. */
export interface ExternalAttachment {
  type: typeof MailAttachmentType.ExternalAttachment;
  id: string;
  appId: string;
  filename: string;
  size: number;
  /** Only the app understands it. */
  payload: string;
}

/** A local file that a new compose uploads when it starts. */
export interface FileAttachment {
  type: typeof MailAttachmentType.FileAttachment;
  file: File;
}

export type InternalAttachment =
  | ForwardedNormalAttachment
  | ForwardedBigAttachment
  | TemporaryNormalAttachment
  | NetDriveAttachment;

/** An attachment that needs no further upload. */
export type AttachmentPayload = InternalAttachment | ExternalAttachment;

export type MailAttachment = AttachmentPayload | FileAttachment;

export function isInternalAttachmentType(type: MailAttachmentType): boolean {
  return (
    isBigAttachment(type) ||
    type === MailAttachmentType.ForwardedNormalAttachment ||
    type === MailAttachmentType.TemporaryNormalAttachment
  );
}

export function isExternalAttachmentType(type: MailAttachmentType): boolean {
  return type === MailAttachmentType.ExternalAttachment;
}

export function isInternalAttachment(attachment: MailAttachment): attachment is InternalAttachment {
  return isInternalAttachmentType(attachment.type);
}

export function isExternalAttachment(attachment: MailAttachment): attachment is ExternalAttachment {
  return isExternalAttachmentType(attachment.type);
}

/** Big attachments reach the recipient as download links and don't count toward the mail's size. */
export function isBigAttachment(type: MailAttachmentType): boolean {
  return (
    type === MailAttachmentType.NetDriveAttachment ||
    type === MailAttachmentType.ForwardedBigAttachment
  );
}
