import type { AttachmentEntry, BigAttachmentEntry } from 'corvane-request-routes';
import {
  type AttachmentPayload,
  type ExternalAttachment,
  type ForwardedNormalAttachment,
  type InternalAttachment,
  MailAttachmentType,
} from './mailAttachment.ts';

/** Converts an attachment of a stored mail, so that a compose can carry it. */
export function toForwardedAttachment(
  entry: Omit<AttachmentEntry, 'tempUrl'> & { encryptKey?: string },
): ForwardedNormalAttachment {
  const { objectType, attachmentId, fileName: filename, size, encryptKey } = entry;
  const type = MailAttachmentType.ForwardedNormalAttachment;
  // The files of a received confidential mail lie with its sender; the user's own copy opens them.
  const delegate = entry.clientExtraInfo?.confidentialityDelegate;
  const objectId = delegate?.mailId ?? entry.objectId;
  const owner = delegate?.owner ?? entry.owner;
  return { type, objectId, objectType, attachmentId, owner, filename, size, encryptKey };
}

/** A received big attachment is a link; one in a draft is still a drive item. */
export function toForwardedBigAttachment(entry: BigAttachmentEntry): InternalAttachment {
  const { fileName: filename, size, downloadUrl } = entry;
  if (downloadUrl) {
    return { type: MailAttachmentType.ForwardedBigAttachment, filename, size, downloadUrl };
  }
  const { attachmentId = '', owner = '', objectType: storageType = '' } = entry;
  const type = MailAttachmentType.NetDriveAttachment;
  return { type, filename, size, attachmentId, owner, storageType };
}

/** All attachments of a stored mail, as a compose carries them. */
export function getComposeAttachmentsOfMail(mail: {
  attachList?: readonly AttachmentEntry[];
  bigAttachList?: readonly BigAttachmentEntry[];
  externalAttachments?: readonly ExternalAttachment[];
}): AttachmentPayload[] {
  const { attachList = [], bigAttachList = [], externalAttachments = [] } = mail;
  return [
    ...attachList.map(toForwardedAttachment),
    ...bigAttachList.map(toForwardedBigAttachment),
    ...externalAttachments,
  ];
}
