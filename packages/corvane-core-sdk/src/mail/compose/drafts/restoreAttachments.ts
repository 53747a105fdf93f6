import { restoreFile } from '../attachments/fileSnapshots.ts';
import type {
  AppendAttachmentOptions,
  MailAttachmentUploader,
} from '../attachments/MailAttachmentUploader.ts';
import { type AttachmentPayload, MailAttachmentType } from '../attachments/mailAttachment.ts';
import type { LocalFileSnapshot } from './backupStorage.ts';

/**
 * Stored bytes are uploaded again, since temporary uploads expire. A file without stored bytes is
 * kept if the server has a lasting copy, and otherwise shows up as a failed attachment.
 */
export function splitAttachments(
  attachments: readonly AttachmentPayload[],
  stored: readonly LocalFileSnapshot[],
): { attachments: AttachmentPayload[]; localFiles: LocalFileSnapshot[] } {
  const files = stored.filter(
    (file) =>
      file.content || !attachments.some((each) => isCopyOf(file, each) && hasServerCopy(each)),
  );
  return {
    localFiles: files,
    attachments: attachments.filter((each) => !files.some((file) => isCopyOf(file, each))),
  };
}

/** Uploads the files of a backup again, and lists those whose bytes are gone as failed. */
export function restoreLocalFiles(
  localFiles: readonly LocalFileSnapshot[],
  uploader: MailAttachmentUploader,
  upload: (file: File, options: AppendAttachmentOptions) => void,
): void {
  for (const snapshot of localFiles) {
    const { id: taskId, forceAsBigAttachment } = snapshot;
    const file = restoreFile(snapshot);
    if (file) upload(file, { taskId, forceAsBigAttachment });
    else uploader.appendUnavailableFile(snapshot);
  }
}

function isCopyOf(file: LocalFileSnapshot, attachment: AttachmentPayload): boolean {
  return (
    ('clientId' in attachment && attachment.clientId === file.id) ||
    ('attachmentId' in attachment &&
      attachment.attachmentId === file.uploadedAttachmentId &&
      attachment.filename === file.filename)
  );
}

function hasServerCopy({ type }: AttachmentPayload): boolean {
  return (
    type === MailAttachmentType.ForwardedNormalAttachment ||
    type === MailAttachmentType.NetDriveAttachment
  );
}
