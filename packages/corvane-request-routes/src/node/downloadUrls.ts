import { resolveAttachmentDownloadUrl } from 'corvane-utils';
import type { AttachmentEntry } from '../records/mailRecords.ts';

/** Where the API host keeps the addresses that lead back into a signed-in session. */
export const internalLinkPathPrefix = '/corvane';

/** Gives every attachment that the service keeps its download address. */
export function fillDownloadUrls(
  attachList: AttachmentEntry[] | undefined,
  apiOrigin: string,
): void {
  for (const attachment of attachList ?? []) {
    if (attachment.tempUrl !== '') continue;
    attachment.downloadUrl = resolveAttachmentDownloadUrl({
      attachment,
      apiHostPrefix: apiOrigin,
      internalLinkPathPrefix,
      paramsSerializer: writeQuery,
    });
  }
}

function writeQuery(params: Readonly<Record<string, string | undefined>>): string {
  return Object.entries(params)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}=${encodeURIComponent(`${value}`.toWellFormed())}`)
    .join('&');
}
