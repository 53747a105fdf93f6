/*
 * Turns an attachment of a mail being written into the address it downloads from. A big forwarded
 * attachment already carries its address, and a drive file goes to the gdown endpoint. The
 * remaining kinds share downloadex and differ only in the parameters that name their source.
 */
import { getFileExtensionByName } from 'corvane-spec';
import { serializeQuery } from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { getStorageCode } from '../drive/driveTypes.ts';
import {
  type InternalAttachment,
  MailAttachmentType,
} from '../mail/compose/attachments/mailAttachment.ts';
import { temporarySourceType } from './temporaryUpload.ts';

/** The URL from which an attachment of a mail being written downloads. */
export async function buildComposeAttachmentDownloadUrl(
  deps: Pick<SdkDeps, 'getApiHostPrefix' | 'getUserSettingField'>,
  attachment: InternalAttachment,
  { internalLinkPathPrefix }: { internalLinkPathPrefix: string },
): Promise<string> {
  if (attachment.type === MailAttachmentType.ForwardedBigAttachment) return attachment.downloadUrl;

  const prefix = deps.getApiHostPrefix();
  const ri = `${internalLinkPathPrefix}/internalLinks/refreshToken`;
  if (attachment.type === MailAttachmentType.NetDriveAttachment) {
    const { storageType, owner, attachmentId: itemId } = attachment;
    const query = serializeQuery({ ri, mt: getStorageCode(storageType), owner, itemId });
    return `${prefix}/attachment/gdown?${query}`;
  }

  // Read this late because the branches above don't need it.
  const email = await deps.getUserSettingField('email');
  // A temporary file is named by its tempUrl and the account's email, a forwarded one by its mail
  // and attachment ids. An empty owner falls back to the email too.
  const source =
    attachment.type === MailAttachmentType.TemporaryNormalAttachment
      ? { e: email, m: email, f: attachment.tempUrl, t: temporarySourceType }
      : { m: attachment.objectId, f: attachment.attachmentId, e: attachment.owner || email };
  const ext = getFileExtensionByName(attachment.filename);
  // An undefined value is left out of the query, so other extensions send no octet parameter.
  const octet = ext === 'pdf' ? '1' : undefined;
  const query = serializeQuery({ ri, n: attachment.filename, ...source, ext, octet });
  return `${prefix}/attachment/downloadex?et=normal&${query}`;
}
