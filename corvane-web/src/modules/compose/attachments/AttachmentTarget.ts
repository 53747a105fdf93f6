import type { InternalAttachment } from 'corvane-core-sdk';
import { selectFiles } from '#web/utils/index.ts';

/** What takes attachments: a mail or an event being composed. */
export interface AttachmentTarget {
  appendAttachment(file: File, options?: { forceAsBigAttachment?: boolean }): unknown;
  appendUploadedAttachments(attachments: readonly InternalAttachment[]): unknown;
  retryAttachment(id: string): unknown;
  removeAttachment(id: string): unknown;
}

/** Lets the user choose the files. */
export async function attachFiles(
  target: AttachmentTarget,
  options: { forceAsBigAttachment: boolean },
): Promise<void> {
  for (const file of await selectFiles({ multiple: true })) target.appendAttachment(file, options);
}
