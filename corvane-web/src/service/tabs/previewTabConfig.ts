/*
 * Carries the source of a previewed attachment through a single URL segment: the fields are
 * written as a query string, which is then encoded as URL-safe Base64. Reading reverses both steps
 * and validates the result, because the segment can hold arbitrary text. A segment that fails
 * becomes a `not-found` source with an error code, so the tab has something to show instead of an
 * exception.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { decodeURLB64, encodeURLB64 } from '#web/utils/index.ts';
import { readAccountPath, writeAccountPath } from './accountSegment.ts';
import { TabConfig } from './TabConfig.ts';
import { writeQuery } from './tabQuery.ts';

export type PreviewAttachmentSourceInfo =
  | { type: 'mail'; mailId: string; attachmentId: string }
  | { type: 'event-detail'; eventId: string; attachmentId: string }
  | { type: 'not-found'; errorCode?: string };

export type PreviewTabProps = {
  attachmentSourceInfo: PreviewAttachmentSourceInfo;
  accountId?: string;
};

export function isPreviewAttachmentSourceInfo(
  value: unknown,
): value is PreviewAttachmentSourceInfo {
  if (typeof value !== 'object' || value === null) return false;
  // Spreading into a record gives the fields the type unknown, so each must pass its own check
  // below.
  const { type, mailId, eventId, attachmentId, errorCode }: Record<string, unknown> = { ...value };
  if (type === 'not-found') return errorCode === undefined || typeof errorCode === 'string';
  if (typeof attachmentId !== 'string') return false;
  if (type === 'mail') return typeof mailId === 'string';
  return type === 'event-detail' && typeof eventId === 'string';
}

export function encodePreviewAttachmentSourceInfoPath(
  info: PreviewAttachmentSourceInfo,
): EitherResult<string> {
  // `writeQuery` puts a "?" in front, which is cut off before encoding: a mail source becomes
  // "type=mail&mailId=m1&attachmentId=a1".
  return encodeURLB64(writeQuery(info).slice(1));
}

export function decodeAttachmentSourceInfoPath(
  path: string,
): EitherResult<PreviewAttachmentSourceInfo> {
  const query = decodeURLB64(path);
  if (query.isErr()) return query;
  // Values from a query are strings, so the check below mainly finds missing fields and unknown
  // types. Of a repeated name, the last value counts.
  const info = Object.fromEntries(new URLSearchParams(query.value));
  if (isPreviewAttachmentSourceInfo(info)) return ok(info);
  return err({
    code: GlobalErrCode.PREVIEW_ATTACHMENT_INFO_INVALID,
    reason: `invalid attachmentSourceInfo: ${query.value}`,
  });
}

function readSourceInfo([encoded, ...rest]: string[]): PreviewAttachmentSourceInfo {
  // Exactly one segment is valid; an empty one and extra ones get a different error code than a
  // segment that can't be decoded.
  if (!encoded || rest.length > 0) {
    return { type: 'not-found', errorCode: GlobalErrCode.PREVIEW_MATCH_PATH_FAILED };
  }
  const info = decodeAttachmentSourceInfoPath(encoded);
  if (info.isOk()) return info.value;
  return { type: 'not-found', errorCode: GlobalErrCode.PREVIEW_DECODE_ATTACHMENT_INFO_FAILED };
}

function getSourceKey(info: PreviewAttachmentSourceInfo): string {
  if (info.type === 'not-found') return info.errorCode ?? 'unknownErr';
  // Attachment "a1" of mail "m1" gives "mail-m1-a1"; the type keeps mails and events with equal
  // ids apart.
  return `${info.type}-${info.type === 'mail' ? info.mailId : info.eventId}-${info.attachmentId}`;
}

/** Shows one attachment of a mail or of a calendar event. */
export const previewTabConfig = new TabConfig<PreviewTabProps>('attachment-preview', {
  serialize({ accountId, attachmentSourceInfo }) {
    const path = encodePreviewAttachmentSourceInfoPath(attachmentSourceInfo);
    return path.isOk() ? writeAccountPath(accountId, path.value) : '';
  },
  resolveProps({ pathname }) {
    const { accountId, segments } = readAccountPath(pathname);
    return { accountId, attachmentSourceInfo: readSourceInfo(segments) };
  },
  // Ids are unique within one mailbox only.
  generateKey: ({ accountId, attachmentSourceInfo }) =>
    (accountId ? `@${accountId}/` : '') + getSourceKey(attachmentSourceInfo),
  canClose: true,
  canRestore: false,
});
