import { hash as digest } from 'node:crypto';
import { type EitherResult, ok } from 'corvane-err-utils';
import type {
  PstAttachmentDataRow,
  PstAttachmentRow,
} from '../../storage/schema/pstMailboxSchema.ts';
import { readStreamToBuffer } from './attachmentContent.ts';
import type { ImportAttachment } from './extractMailAttachments.ts';

export async function persistMailAttachmentsToDb({
  mailId,
  attachments,
  saveAttachmentBlob,
  saveAttachmentRecord,
}: {
  mailId: string;
  attachments: readonly ImportAttachment[];
  saveAttachmentBlob(blob: PstAttachmentDataRow): Promise<EitherResult<undefined>>;
  saveAttachmentRecord(records: PstAttachmentRow[]): Promise<EitherResult<undefined>>;
}): Promise<EitherResult<undefined>> {
  const records: PstAttachmentRow[] = [];
  for (const attachment of attachments) {
    if (attachment.kind !== 'binary') continue;
    const stream = attachment.getContent();
    if (stream.isErr()) return stream;
    const content = await readStreamToBuffer(stream.value);
    if (content.isErr()) return content;
    const hash = digest('sha256', content.value);
    const saved = await saveAttachmentBlob({ hash, content: content.value });
    if (saved.isErr()) return saved;
    const { contentId, sequence, type } = attachment;
    records.push({ mailId, contentId, sequence, hash, type });
  }
  return records.length > 0 ? saveAttachmentRecord(records) : ok();
}
