import type { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, isServiceUnreachable } from 'corvane-err-utils';
import { parseDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import type { SchemeHandler } from '../../host/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import { isSignedAttachmentUri } from './attachmentSignature.ts';
import type { ResolveAttachmentStreamByUri } from './attachmentSource.ts';

const logger = getLogger('main.protocol');

type ProtocolHandler = (
  url: string,
) => Promise<EitherResult<{ stream: Readable; mimeType?: string }>>;

/**
 * What a page shows can be copied and sent, so text from outside gets no file of the mailbox that it
 * names. Browsers recognise every image format by its content, except SVG.
 */
export function createAttachmentProtocolHandler(
  resolveStreamByUri: ResolveAttachmentStreamByUri,
): ProtocolHandler {
  return async (url) => {
    const reference = parseDownloadAttachmentSchemeUri(url);
    if (reference.isErr()) return reference;
    if (!isSignedAttachmentUri(url, reference.value)) {
      const code = GlobalErrCode.ATTACHMENT_DOWNLOAD_PARSE_ATTACHMENTINFO_SCHEMEURI_FAILED;
      return err({ code, reason: 'this client has not signed the URI' });
    }
    return (await resolveStreamByUri(url)).applyOnOk(({ stream, name }) =>
      /\.svg$/i.test(name) ? { stream, mimeType: 'image/svg+xml' } : { stream },
    );
  };
}

export function createAttachmentSchemeHandler(handle: ProtocolHandler): SchemeHandler {
  return async ({ url, resourceType }) => {
    // As a document, an attachment would count as a page of the application.
    if (resourceType === 'document') return { refused: true };
    const result = await handle(url);
    if (result.isOk()) return { stream: result.value.stream, contentType: result.value.mimeType };
    logger.error(`[V2] get attachment stream failed. reason: ${result.value.reason}`);
    const isUnreachable =
      result.value.code === GlobalErrCode.DOWNLOAD_FILE_REQUEST_ERROR ||
      isServiceUnreachable(result.value);
    // The page sees what happened: a picture that can't be loaded offline is no fault of the service.
    if (isUnreachable) return { refused: true };
    return { status: 500, body: '', contentType: 'text/plain' };
  };
}
