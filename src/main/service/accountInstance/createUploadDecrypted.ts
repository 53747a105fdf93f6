import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient';
import { messageOf } from '../../utils/exceptions.ts';
import type { GetMailAttachmentContentStream } from '../attachment/index.ts';
import { postContent } from '../httpClient/index.ts';
import type { CoreApiMailClient } from '../mailCache/index.ts';
import type { UploadDecrypted } from '../mailCrypto/index.ts';
import { requestStartupInfo } from './startup/requestStartupInfo.ts';

/** Uploads encrypted files of the mailbox again for a mail that everybody can read. */
export function createUploadDecrypted({
  accountId,
  apiOrigin,
  accessTokenManager,
  userAgent,
  lifecycleSignal: signal,
  findMailWithAttachment,
  getMailAttachmentContentStream,
}: {
  accountId: string;
  apiOrigin: string;
  accessTokenManager: AccessTokenManager;
  userAgent: string;
  lifecycleSignal: AbortSignal;
  findMailWithAttachment: CoreApiMailClient['findMailWithAttachment'];
  getMailAttachmentContentStream: GetMailAttachmentContentStream;
}): UploadDecrypted {
  async function upload(content: Buffer): Promise<EitherResult<string>> {
    const startup = { apiHost: apiOrigin, accessTokenManager, userAgent, lang: undefined, signal };
    const info = await requestStartupInfo(startup);
    if (info.isErr()) return info;
    const token = await accessTokenManager.getAccessToken();
    if (token.isErr()) return token;
    const place = { e: accountId, s: String(info.value.userProfile.attachToken ?? '') };
    const { status, text } = await postContent(
      {
        url: `${apiOrigin}/attachment/uploadex?${new URLSearchParams(place)}`,
        headers: {
          authorization: `Bearer ${token.value}`,
          'content-type': 'application/octet-stream',
        },
      },
      { chunks: Readable.from([content]), size: content.length },
      { onProgress: () => undefined, signal },
    );
    const tempUrl = new URLSearchParams(text).get('l');
    if (status === 200 && tempUrl) return ok(tempUrl);
    const code = GlobalErrCode.ATTACHMENT_UPLOAD_TEMP_FILE_REFUSED;
    return err({ code, reason: `the service refused a decrypted file: ${status}` });
  }

  return async ({ objectId: mailId = '', attachmentId = '' }) => {
    const found = await findMailWithAttachment({ mailId, attachmentId });
    if (found.isErr()) return found;
    const { mail, attachment } = found.value;
    const stream = await getMailAttachmentContentStream(mail, attachment);
    if (stream.isErr()) return stream;
    try {
      const content = await buffer(stream.value);
      const { length: size } = content;
      return (await upload(content)).applyOnOk((tempUrl) => ({ tempUrl, size }));
    } catch (cause) {
      const code = GlobalErrCode.ATTACHMENT_UPLOAD_TEMP_FILE_FAILED_REQUEST_UNKNOWN_ERROR;
      return err({ code, reason: `uploading a decrypted file failed: ${messageOf(cause)}`, cause });
    }
  };
}
