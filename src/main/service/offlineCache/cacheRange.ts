import { SystemFolderIds } from 'corvane-core-sdk/constants';
import type { CoreApiMail } from 'corvane-incremental-sync';
import type { OfflineCacheSettings } from '#common/bridge/offlineCacheSettings.ts';
import { confidentialIdentityHeader, smimeBodyCryptoKey } from '../mailCache/index.ts';
import { parseRecordColumn, type StorageMailHead } from '../storage/mailDb/index.ts';

export const millisecondsPerDay = 86_400_000;

type Fields = Readonly<Record<string, unknown>>;

/** The date of the oldest mail that the settings cover. */
export function getCutoffAt({ timeRange }: OfflineCacheSettings, now: number): number {
  return timeRange === 'all' ? Number.MIN_SAFE_INTEGER : now - timeRange * millisecondsPerDay;
}

/** A mail without a usable date is never too old. */
export function isWithinOfflineCacheRange(
  settings: OfflineCacheSettings,
  mail: Pick<CoreApiMail, 'folderId' | 'date'>,
  now: number,
): boolean {
  return settings.folderIds.includes(mail.folderId) && !(mail.date < getCutoffAt(settings, now));
}

export function isConfidentialPlaintext(headers: Fields = {}): boolean {
  return headers['x-tervix-confidentiality-mail'] === '1' || confidentialIdentityHeader in headers;
}

/** Mail that the background work neither fetches pictures for nor cleans up. */
export function isOfflineInlineMailProtected(mail: {
  folderId: string;
  extendHeaders?: Fields;
  extData?: Fields;
  confidentialityForSave?: unknown;
  isTimingSend?: string | null;
}): boolean {
  const { folderId, extendHeaders = {}, extData = {} } = mail;
  return (
    folderId === SystemFolderIds.draft ||
    folderId === SystemFolderIds.hidden ||
    smimeBodyCryptoKey in extData ||
    'x-tervix-smime-attachment-crypto' in extData ||
    extendHeaders['x-tervix-p2p-encryption'] === '1' ||
    isConfidentialPlaintext(extendHeaders) ||
    Boolean(mail.confidentialityForSave) ||
    mail.isTimingSend === '1'
  );
}

/** Whether the clean-up may drop a mail's body and files. In doubt it may not. */
export function isEligibleForCleanup(
  row: StorageMailHead,
  settings: OfflineCacheSettings,
  now: number,
): boolean {
  const extendHeaders = parseRecordColumn(row.extendHeaders);
  const extData = parseRecordColumn(row.extData);
  if (!extendHeaders || !extData || !Number.isFinite(row.date) || !row.folderId) return false;
  if ((row.isTimingSend ?? '0') !== '0' || row.confidentialityForSave !== null) return false;
  return (
    !isOfflineInlineMailProtected({ ...row, extendHeaders, extData }) &&
    !isWithinOfflineCacheRange(settings, row, now)
  );
}
