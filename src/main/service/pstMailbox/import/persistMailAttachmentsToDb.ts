/*
 * Stores the content of a mail's binary attachments under its SHA-256 hash and links the mail to
 * it by records. Attachments are handled one at a time, and the records are saved together at the
 * end.
 */
import { hash as digest } from 'node:crypto';
import { type BasicError, type EitherResult, ok } from 'corvane-err-utils';
import { isErrnoException } from 'corvane-pst-file-parser';
import type {
  PstAttachmentDataRow,
  PstAttachmentRow,
} from '../../storage/schema/pstMailboxSchema.ts';
import { readStreamToBuffer } from './attachmentContent.ts';
import type { ImportAttachment } from './extractMailAttachments.ts';

async function readContent(attachment: ImportAttachment & { kind: 'binary' }) {
  const stream = attachment.getContent();
  return stream.isErr() ? stream : readStreamToBuffer(stream.value);
}

export async function persistMailAttachmentsToDb({
  mailId,
  attachments,
  saveAttachmentBlob,
  saveAttachmentRecord,
  onDamaged,
}: {
  mailId: string;
  attachments: readonly ImportAttachment[];
  saveAttachmentBlob(blob: PstAttachmentDataRow): Promise<EitherResult<undefined>>;
  saveAttachmentRecord(records: PstAttachmentRow[]): Promise<EitherResult<undefined>>;
  /** Called for an attachment that the file lists but no longer holds. It is left out. */
  onDamaged(error: BasicError): void;
}): Promise<EitherResult<undefined>> {
  const records: PstAttachmentRow[] = [];
  for (const attachment of attachments) {
    // Web references have no content. They appear only in the mail row's JSON.
    if (attachment.kind !== 'binary') continue;
    const content = await readContent(attachment);
    if (content.isErr()) {
      // A system error would hit the following attachments as well, so it ends the run. Other
      // errors cost only this attachment.
      if (isErrnoException(content.value.cause)) return content;
      onDamaged(content.value);
      continue;
    }
    const hash = digest('sha256', content.value);
    // Equal content has an equal hash, which lets the store keep it once. Content goes in before
    // the records, so no record is written whose content failed to save.
    const saved = await saveAttachmentBlob({ hash, content: content.value });
    if (saved.isErr()) return saved;
    const { contentId, sequence, type } = attachment;
    records.push({ mailId, contentId, sequence, hash, type });
  }
  return records.length > 0 ? saveAttachmentRecord(records) : ok();
}
