import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { messageOf } from '../../utils/exceptions.ts';
import type { GetMailAttachmentContentStream } from '../attachment/index.ts';
import { imageMime } from '../editorClipboard/imageMime.ts';
import type { CoreApiMailClient } from '../mailCache/index.ts';
import type { PictureReference, ReadPicture } from '../mailCrypto/index.ts';

/** Reads the pictures that a mail being written shows, wherever the service holds them. */
export function createReadPicture({
  accountId,
  apiOrigin,
  findMailWithAttachment,
  getMailAttachmentContentStream,
  download,
}: {
  accountId: string;
  apiOrigin: string;
  findMailWithAttachment: CoreApiMailClient['findMailWithAttachment'];
  getMailAttachmentContentStream: GetMailAttachmentContentStream;
  download(url: URL): Promise<EitherResult<Readable>>;
}): ReadPicture {
  async function open({
    tempUrl,
    objectId: mailId = '',
    attachmentId = '',
  }: PictureReference): Promise<EitherResult<Readable>> {
    if (tempUrl) {
      const place = { et: 'normal', e: accountId, m: accountId, f: tempUrl, t: '2' };
      return download(new URL(`/attachment/downloadex?${new URLSearchParams(place)}`, apiOrigin));
    }
    const found = await findMailWithAttachment({ mailId, attachmentId });
    if (found.isErr()) return found;
    return getMailAttachmentContentStream(found.value.mail, found.value.attachment);
  }

  return async (picture) => {
    const stream = await open(picture);
    if (stream.isErr()) return stream;
    const code = GlobalErrCode.ATTACHMENT_EMBEDDED_RESOURCE_NOT_FOUND;
    try {
      const bytes = await buffer(stream.value);
      const type = imageMime(bytes);
      return type
        ? ok(`data:${type};base64,${bytes.toString('base64')}`)
        : err({ code, reason: 'a picture of the text is no picture' });
    } catch (cause) {
      return err({ code, reason: `a picture can't be read: ${messageOf(cause)}`, cause });
    }
  };
}
