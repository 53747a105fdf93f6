/*
 * Converts a search hit into an attachment entry, and words how long a large attachment remains
 * available.
 */
import type { AttachmentEntry } from 'corvane-core-sdk';
import type { FoundAttachment } from 'corvane-request-routes';
import type { TFunction } from 'i18next';

const secondsPerDay = 86_400;

export function convertSearchAttachItemToIAttachment(
  item: Partial<FoundAttachment>,
  userEmail: string,
): AttachmentEntry {
  // A missing id becomes an empty text instead of an error, so callers that need one must test for
  // it.
  return {
    attachmentId: item.attachmentId ?? '',
    fileName: item.fileName ?? '',
    size: item.size ?? 0,
    objectId: item.message?.mailId ?? '',
    objectType: 'mail',
    owner: userEmail,
    tempUrl: '',
    contentId: '',
    downloadUrl: item.downloadUrl ?? '',
  };
}

/** What follows the other details of a large attachment. */
export function getExpiryText(
  { neverExpires, expiresInSeconds }: Pick<FoundAttachment, 'neverExpires' | 'expiresInSeconds'>,
  t: TFunction,
): string {
  if (neverExpires) return ` · ${t('mail.large.attachment.unlimited')}`;
  if (expiresInSeconds === undefined) return '';
  // Rounds up: 90,000 seconds are shown as 2 days and a single second as 1, while zero or less
  // counts as expired.
  const days = Math.ceil(expiresInSeconds / secondsPerDay);
  return ` · ${days > 0 ? t('search.attachment.expire.in.days', { days }) : t('search.attachment.expired')}`;
}
