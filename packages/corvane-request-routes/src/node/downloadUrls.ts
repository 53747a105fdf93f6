import { toHonestFileName } from 'corvane-spec';
import { resolveAttachmentDownloadUrl, serializeQuery } from 'corvane-utils';
import type { AttachmentEntry } from '../records/mailRecords.ts';

/** Where the API host keeps the URLs that lead back into a signed-in session. */
export const internalLinkPathPrefix = '/corvane';

/** Adds the download URL to every attachment that the service stores, and cleans the names. */
export function fillDownloadUrls(
  attachList: AttachmentEntry[] | undefined,
  apiOrigin: string,
): void {
  for (const attachment of attachList ?? []) {
    attachment.fileName = toHonestFileName(attachment.fileName);
    if (attachment.tempUrl !== '') continue;
    attachment.downloadUrl = resolveAttachmentDownloadUrl({
      attachment,
      apiHostPrefix: apiOrigin,
      internalLinkPathPrefix,
      paramsSerializer: serializeQuery,
    });
  }
}
