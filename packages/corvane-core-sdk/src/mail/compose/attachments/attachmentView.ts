import type { EitherResult } from 'corvane-err-utils';
import type { PreviewDescription } from 'corvane-utils';
import { buildComposeAttachmentDownloadUrl } from '../../../attachment/buildComposeAttachmentDownloadUrl.ts';
import { getPreviewMeta } from '../../../attachment/getPreviewMeta.ts';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { UploaderAttachment } from './MailAttachmentUploader.ts';
import { isExternalAttachment, MailAttachmentType } from './mailAttachment.ts';

export type DraftAttachmentInfo = UploaderAttachment & { attachmentId: string; objectId: string };

/** An entry of a compose's attachment list, with the operations that its kind supports. */
export interface ComposeAttachment extends UploaderAttachment {
  external?: { appId: string; payload: string };
  getPreviewMeta?: (language: string) => Promise<EitherResult<PreviewDescription>>;
  getDownloadUrl?: (options: {
    internalLinkPathPrefix: string;
  }) => Promise<{ url: string; type: 'download_page' | 'file' }>;
  /** The attachment's identity on the server. Saves the draft if it has none yet. */
  resolveDraftAttachmentInfo?: () => Promise<EitherResult<DraftAttachmentInfo>>;
}

export function transformUploaderAttachment(
  deps: SdkDeps,
  attachment: UploaderAttachment,
  /** Absent where there is no draft, as for a calendar event. */
  resolveInDraft?: (attachment: UploaderAttachment) => Promise<EitherResult<DraftAttachmentInfo>>,
): ComposeAttachment {
  const { payload } = attachment;
  if (!payload) return attachment;
  if (isExternalAttachment(payload)) {
    return { ...attachment, external: { appId: payload.appId, payload: payload.payload } };
  }

  const view: ComposeAttachment = { ...attachment };
  const isLink = payload.type === MailAttachmentType.ForwardedBigAttachment;
  // The service can neither preview nor hand out a file that it can't read.
  if (!('encryptKey' in payload && payload.encryptKey)) {
    if (!isLink) {
      view.getPreviewMeta = (language) => getPreviewMeta(deps, { attachment: payload, language });
    }
    view.getDownloadUrl = async (options) => ({
      url: await buildComposeAttachmentDownloadUrl(deps, payload, options),
      type: isLink ? 'download_page' : 'file',
    });
  }
  if (resolveInDraft && !attachment.isBigAttachment)
    view.resolveDraftAttachmentInfo = () => resolveInDraft(attachment);
  return view;
}
