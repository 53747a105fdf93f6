import { AttachMethod, type PstMessageAttachment } from 'corvane-pst-file-parser';
import { toHonestFileName } from 'corvane-spec';

/** These name a file on the sender's disk and carry no content. */
export const UNSUPPORTED_FILE_REFERENCE_ATTACH_METHODS: ReadonlySet<number> = new Set([
  AttachMethod.ByReference,
  AttachMethod.ByReferenceResolve,
  AttachMethod.ByReferenceOnly,
]);

export const ATTACH_METHOD_WEB_REFERENCE = AttachMethod.ByWebReference;

/** The name and type under which an attachment is stored. The name is never empty. */
export function describeFile(attachment: PstMessageAttachment) {
  const { method, mimeTag } = attachment;
  const fileName = toHonestFileName(attachment.fileName);
  if (method !== AttachMethod.EmbeddedMessage) {
    return { fileName: fileName || 'attachment', mimeType: mimeTag };
  }
  const name = fileName || attachment.openEmbeddedMessage()?.subject || 'mail';
  const stem = name.replace(/\.(eml|msg)$/i, '').replace(/[/\\]/g, '_');
  return { fileName: `${stem}.eml`, mimeType: 'message/rfc822' };
}
