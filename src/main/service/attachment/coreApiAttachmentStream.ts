/*
 * Opens the content of a mail's attachment as a stream. The returned function first looks at the
 * attachment's headers: a plain one is requested from the stream server, an encrypted one goes to
 * `cryptoDeps`, which receives the plain request function to fetch the stored bytes itself. A
 * request runs with an access token, follows redirects and ends when the lifecycle signal or the
 * caller's signal aborts. A failed request comes back as an error result.
 */
import type { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient';
import type { CoreApiAttachment, CoreApiMail } from 'corvane-incremental-sync';
import {
  downloadRequestError,
  followRedirects,
  requestGzipDownloadStream,
  withAccessToken,
} from '../downloadFile/index.ts';
import { attachmentCryptoKeyHeader, confidentialIdentityHeader } from '../mailCache/index.ts';
import { buildAttachmentUrl } from './buildAttachmentUrl.ts';

export interface AttachmentRequestControl {
  signal?: AbortSignal;
  /**
   * In milliseconds; 30,000 if left out.
   */
  responseHeaderTimeoutMs?: number;
}

export type GetMailAttachmentContentStream = (
  mail: CoreApiMail,
  attachment: CoreApiAttachment,
  control?: AttachmentRequestControl,
) => Promise<EitherResult<Readable>>;

export interface AttachmentCryptoDeps {
  /** Decrypts what `getEncryptedStream` fetches. */
  getDecryptedAttachmentStream(request: {
    mail: CoreApiMail;
    attachment: CoreApiAttachment;
    control: AttachmentRequestControl;
    getEncryptedStream: GetMailAttachmentContentStream;
  }): Promise<EitherResult<Readable>>;
}

/** Reads the attachments of one account from its stream server. */
export function createGetCoreApiMailAttachmentStream({
  streamPath,
  accessTokenManager,
  userAgent,
  lifecycleSignal,
  cryptoDeps,
}: {
  streamPath: string;
  accessTokenManager: AccessTokenManager;
  userAgent: string;
  lifecycleSignal: AbortSignal;
  /** Absent in editions without mail crypto. */
  cryptoDeps?: AttachmentCryptoDeps;
}): GetMailAttachmentContentStream {
  const getStoredStream: GetMailAttachmentContentStream = async (mail, attachment, control) => {
    // A caller may give no signal, so one or two are combined; the lifecycle signal is always
    // among them.
    const signal = AbortSignal.any([lifecycleSignal, ...(control?.signal ? [control.signal] : [])]);
    return withAccessToken(accessTokenManager, (accessToken) => {
      // Built inside the callback, because the token is part of the URL and another token needs
      // another URL.
      const url = buildAttachmentUrl({
        streamPath,
        accessToken,
        mailId: mail.itemId,
        attachmentId: attachment.id,
        attachmentName: attachment.name,
        confidentialIdentity: mail.extendHeaders?.[confidentialIdentityHeader],
      });
      // `signal` comes after the spread, or the caller's own signal would replace the combined
      // one.
      return requestAttachmentStream(url, userAgent, { ...control, signal });
    });
  };

  return async (mail, attachment, control = {}) => {
    // Only a missing header means plain content; an empty one still counts as encrypted.
    if (attachment.extHeaders?.[attachmentCryptoKeyHeader] === undefined) {
      return getStoredStream(mail, attachment, control);
    }
    if (cryptoDeps) {
      // Passes `getStoredStream` and not the outer function, which would hand the same encrypted
      // attachment to `cryptoDeps` again.
      const request = { mail, attachment, control, getEncryptedStream: getStoredStream };
      return cryptoDeps.getDecryptedAttachmentStream(request);
    }
    return err({
      code: GlobalErrCode.ATTACHMENT_DOWNLOAD_DECRYPT_ATTACHMENT_CRYPTO_INFO_NOT_FOUND,
      reason: 'attachment is encrypted but no crypto deps',
    });
  };
}

async function requestAttachmentStream(
  url: string,
  userAgent: string,
  { signal, responseHeaderTimeoutMs: timeoutMs = 30_000 }: AttachmentRequestControl,
): Promise<EitherResult<Readable>> {
  const headers = { 'User-Agent': userAgent };
  // A rejected request becomes an error result here, so callers needn't catch it.
  const response = await followRedirects(new URL(url), (target) =>
    requestGzipDownloadStream(target, { headers, timeoutMs, signal }).then(
      (response) => ok(response),
      (exception) => downloadRequestError('Download request failed', exception),
    ),
  );
  return response.applyOnOk(({ data }) => data);
}
