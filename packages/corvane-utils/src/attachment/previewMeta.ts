/*
 * Builds the request for an attachment's preview metadata and turns the response into something a
 * viewer can show. The response is judged first by its status and, only on success, by its content
 * type. Failures come back as an `err` with a code of their own, whereas a file without a preview
 * is an `ok` of type Unsupported.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { PreviewMetaContentType, PreviewMetaStatus, PreviewType } from 'corvane-interface';
import { attachmentParams } from './attachmentParams.ts';
import type { AttachmentReference } from './attachmentReference.ts';

/** The preview service's response, as far as it is read here. */
export interface PreviewMetaResponse {
  status: string;
  type?: string;
  content?: { src: string };
  /** Any value that counts as true allows printing. */
  printEnabled?: unknown;
  /**
   * Used for images only; a missing name becomes an empty string.
   */
  name?: string;
}

/** How an attachment can be previewed. */
export type PreviewDescription =
  | { type: typeof PreviewType.HTML; htmlSrc: string; enablePrint: boolean }
  | { type: typeof PreviewType.Image; name: string; imageSrc: string }
  | { type: typeof PreviewType.Unsupported };

/** The parameters of the request for an attachment's preview metadata. */
export function getPreviewMetaRequestParams(request: {
  attachment: AttachmentReference;
  language: string;
}) {
  const { attachment, language } = request;
  const { m, f, e, t, ce, cm } = attachmentParams(attachment);
  return { m, f, e, js: 2, n: attachment.fileName, lang: language, t, ce, cm };
}

/** Reads the preview service's response; a file that can't be previewed is no error. */
export function convertPreviewMetaResponseData(
  preview: PreviewMetaResponse | undefined,
): EitherResult<PreviewDescription> {
  // No response at all is treated as a timeout; there is no status to look at.
  if (!preview) {
    return err({
      code: GlobalErrCode.PREVIEW_GET_PREVIEW_META_TIMEOUT,
      reason:
        'Request preview/getPreviewMeta get undefined result, probably because preview service timeout.',
    });
  }
  switch (preview.status) {
    case PreviewMetaStatus.Success:
      return ok(describePreview(preview));
    // An expected outcome, so it is not logged, unlike an unknown content type after a success.
    case PreviewMetaStatus.Unsupported:
      return ok({ type: PreviewType.Unsupported });
    case PreviewMetaStatus.TokenExpired:
      console.error('Attachment token expired.');
      return err({
        code: GlobalErrCode.PREVIEW_GET_PREVIEW_META_ATTACHMENT_TOKEN_EXPIRED,
        reason: 'GetPreviewMeta: Attachment token expired.',
      });
    // A status that is not listed counts as a failure, not as an unsupported file, so callers can
    // tell the two apart.
    default:
      console.error(`Got unknown status ("${preview.status}") in GetPreviewMeta API`);
      return err({
        code: GlobalErrCode.PREVIEW_GET_PREVIEW_META_FAILED,
        reason: 'GetPreviewMeta: unknown status code.',
      });
  }
}

function describePreview(preview: PreviewMetaResponse): PreviewDescription {
  const { type, content, printEnabled, name = '' } = preview;
  if (type === PreviewMetaContentType.HTML && content) {
    // `printEnabled` may have any type: 1 becomes true, and a missing value false.
    return { type: PreviewType.HTML, htmlSrc: content.src, enablePrint: Boolean(printEnabled) };
  }
  if (type === PreviewMetaContentType.Image && content) {
    return { type: PreviewType.Image, name, imageSrc: content.src };
  }
  // A known type that comes without `content` ends here too, as there would be no source to show.
  console.error(
    `Unknown meta type ("${type}") in GetPreviewMeta API, expected "101" (image) or "100" (html).`,
  );
  return { type: PreviewType.Unsupported };
}
