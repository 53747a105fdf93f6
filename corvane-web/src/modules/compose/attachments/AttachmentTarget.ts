import type { InternalAttachment } from 'corvane-core-sdk';

/** What takes attachments: a mail or an event being composed. */
export interface AttachmentTarget {
  appendAttachment(file: File, options?: { forceAsBigAttachment?: boolean }): unknown;
  appendUploadedAttachments(attachments: readonly InternalAttachment[]): unknown;
  retryAttachment(id: string): unknown;
  removeAttachment(id: string): unknown;
}
