/*
 * Looks up the mail and attachment that a reference names, then opens the content; an error of
 * either step is returned unchanged.
 */
import type { CoreApiMailClient } from '../mailCache/index.ts';
import type { AttachmentHandler } from './attachmentSource.ts';
import type { GetMailAttachmentContentStream } from './coreApiAttachmentStream.ts';

export function createAccountAttachmentHandler({
  findMailWithAttachment,
  getStream,
}: {
  findMailWithAttachment: CoreApiMailClient['findMailWithAttachment'];
  getStream: GetMailAttachmentContentStream;
}): AttachmentHandler {
  return async (reference) => {
    const found = await findMailWithAttachment(reference);
    if (found.isErr()) return found;
    const { mail, attachment } = found.value;
    const stream = await getStream(mail, attachment);
    // Without `cacheFile`, `saveAttachment` passes this stream on unmeasured.
    return stream.applyOnOk((stream) => ({ stream, name: attachment.name }));
  };
}
