/*
 * Asks the service how an attachment can be previewed and converts the answer into a description.
 * The kind of attachment decides how toRequestParams names the file, and getPreviewMeta then sends
 * the same parameters at most twice. A second failure is returned as it is, and a second response
 * without a preview becomes an error in the conversion.
 */
import type { EitherResult } from 'corvane-err-utils';
import {
  type AttachmentReference,
  convertPreviewMetaResponseData,
  getPreviewMetaRequestParams,
  type PreviewDescription,
} from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { getStorageCode } from '../drive/driveTypes.ts';
import {
  type ForwardedNormalAttachment,
  MailAttachmentType,
  type NetDriveAttachment,
  type TemporaryNormalAttachment,
} from '../mail/compose/attachments/mailAttachment.ts';
import { temporarySourceType } from './temporaryUpload.ts';

/** An attachment of a stored mail, or of a mail being written. */
export type PreviewableAttachment =
  | (AttachmentReference & { type?: undefined; encryptKey?: string; downloadUrl?: string })
  | TemporaryNormalAttachment
  | NetDriveAttachment
  | ForwardedNormalAttachment;

/** Finds out how an attachment can be previewed. */
export async function getPreviewMeta(
  { requestClient, getUserSettingField }: Pick<SdkDeps, 'requestClient' | 'getUserSettingField'>,
  { attachment, language }: { attachment: PreviewableAttachment; language: string },
): Promise<EitherResult<PreviewDescription>> {
  const params = toRequestParams(attachment, language, await getUserSettingField('email'));
  // Builds a new request on each call, so that the second attempt really is sent.
  const request = () => requestClient.request('PreviewGetPreviewMeta', params);
  let response = await request();
  // The server waits only three seconds for the preview service, and then responds without a preview.
  if (response.isErr() || !response.value.preview) response = await request();
  return response.isErr() ? response : convertPreviewMetaResponseData(response.value.preview);
}

function toRequestParams(attachment: PreviewableAttachment, lang: string, email: string) {
  switch (attachment.type) {
    // The file belongs to the account itself, so its email fills both m and e.
    case MailAttachmentType.TemporaryNormalAttachment: {
      const { tempUrl, filename } = attachment;
      return { lang, m: email, f: tempUrl, e: email, t: temporarySourceType, n: filename, js: 2 };
    }
    // Here m is the owner and e the current account. For a forwarded attachment, e is the owner
    // instead.
    case MailAttachmentType.NetDriveAttachment: {
      const { filename, owner, attachmentId, storageType } = attachment;
      const mt = getStorageCode(storageType);
      return { lang, e: email, n: filename, m: owner, f: attachmentId, mt, from: 5 };
    }
    // The mail's objectId locates the attachment. Without an owner, or with an empty one, the
    // account's email is used.
    case MailAttachmentType.ForwardedNormalAttachment: {
      const { objectId, attachmentId, owner, filename } = attachment;
      return { lang, m: objectId, f: attachmentId, e: owner || email, js: 2, n: filename };
    }
    // Attachments of stored mails have no type. Their reference goes to the shared helper, without
    // the account's email.
    default:
      return getPreviewMetaRequestParams({ attachment, language: lang });
  }
}
