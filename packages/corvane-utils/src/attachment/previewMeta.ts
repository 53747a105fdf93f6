import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { PreviewType } from 'corvane-interface';
import type { AttachmentReference } from './attachmentReference.ts';

/** The preview service's answer, as far as it is read here. */
export interface PreviewMetaResponse {
  status: string;
  type?: string;
  content?: { src: string };
  /** Any value that counts as true allows printing. */
  printEnabled?: unknown;
  name?: string;
}

/** How an attachment can be previewed. */
export type PreviewDescription =
  | { type: typeof PreviewType.HTML; htmlSrc: string; enablePrint: boolean }
  | { type: typeof PreviewType.Image; name: string; imageSrc: string }
  | { type: typeof PreviewType.Unsupported };

/** The parameters of the request that asks how an attachment can be previewed. */
export function getPreviewMetaRequestParams(request: {
  attachment: AttachmentReference;
  language: string;
}) {
  const { attachment, language } = request;
  const delegate = attachment.clientExtraInfo?.confidentialityDelegate;
  return {
    m: attachment.objectId,
    f: attachment.attachmentId,
    e: attachment.owner,
    js: 2,
    n: attachment.fileName,
    lang: language,
    t: attachment.objectType === 'mail' ? undefined : attachment.objectType,
    ce: delegate?.owner,
    cm: delegate?.mailId,
  };
}

/** Reads the preview service's answer; a file that can't be previewed is no error. */
export function convertPreviewMetaResponseData(
  preview: PreviewMetaResponse | undefined,
): EitherResult<PreviewDescription> {
  if (!preview) {
    return err({
      code: GlobalErrCode.PREVIEW_GET_PREVIEW_META_TIMEOUT,
      reason:
        'Request preview/getPreviewMeta get undefined result, probably because preview service timeout.',
    });
  }
  switch (preview.status) {
    case '000000':
      return ok(describePreview(preview));
    case '200000':
      return ok({ type: PreviewType.Unsupported });
    case '200300':
      console.error('Attachment token expired.');
      return err({
        code: GlobalErrCode.PREVIEW_GET_PREVIEW_META_ATTACHMENT_TOKEN_EXPIRED,
        reason: 'GetPreviewMeta: Attachment token expired.',
      });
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
  if (type === '100' && content) {
    return { type: PreviewType.HTML, htmlSrc: content.src, enablePrint: Boolean(printEnabled) };
  }
  if (type === '101' && content) {
    return { type: PreviewType.Image, name, imageSrc: content.src };
  }
  console.error(
    `Unknown meta type ("${type}") in GetPreviewMeta API, expected "101" (image) or "100" (html).`,
  );
  return { type: PreviewType.Unsupported };
}
