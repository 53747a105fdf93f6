import { type EitherResult, ok } from 'corvane-err-utils';
import { SearchKeywordFieldValue } from 'corvane-interface';
import type { EncodedListQuery, MailAddressTerms } from 'corvane-request-routes';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { resolveDateRange } from './dateRange.ts';
import {
  isMailListSearchMode,
  type MailListQueryParams,
  type MailSearchField,
} from './queryParams.ts';

const fieldBits: Record<MailSearchField, number> = {
  Subject: SearchKeywordFieldValue.Subject,
  MailBody: SearchKeywordFieldValue.Body,
  MailAttachment: SearchKeywordFieldValue.Attachment,
};

/**
 * Builds the `query` of the web-mail list requests. Fails for an invalid date range. The time zone is
 * read for such a range only: the browser's first one takes long, and the first list can't wait.
 */
export function encodeMailListQueryParams(
  params: MailListQueryParams,
  getTimeZone: () => SafeTimeZoneInfo,
): EitherResult<EncodedListQuery> {
  const keyword = params.keywordParams?.keyword.trim() || undefined;
  const fields = keyword ? params.keywordParams?.searchFieldList : undefined;
  const terms = getMailListAddressTerms(params);
  const times: EitherResult<{ startTime?: number; endTime?: number }> = params.dateRange
    ? resolveDateRange(params.dateRange, getTimeZone())
    : ok({});
  return times.applyOnOk((range) => ({
    folderId: params.folderId,
    tagId: params.tagId,
    flagId: params.flagId,
    hasRead: params.hasRead,
    effectiveFolderOnly: params.onlyEffectiveFolder,
    keyword,
    keywordFields: fields?.reduce((bits, field) => bits | fieldBits[field], 0),
    fromEmails: terms?.fromStrings,
    toEmails: terms?.toStrings,
    chatEmails: collectTerms(params.chatEmailAddrList),
    hasAttachment: params.hasAttachment,
    ...range,
    advancedSearch: isMailListSearchMode(params) || undefined,
  }));
}

/** Conversation lists take the same conditions, but are never an advanced search. */
export function encodeSessionListQueryParams(
  params: MailListQueryParams,
  getTimeZone: () => SafeTimeZoneInfo,
): EitherResult<EncodedListQuery> {
  return encodeMailListQueryParams(params, getTimeZone).applyOnOk(
    ({ advancedSearch: _advancedSearch, ...query }) => query,
  );
}

/** The sender and recipient terms of a query, whether typed freely or chosen as addresses. */
export function getMailListAddressTerms(params: MailListQueryParams): MailAddressTerms | undefined {
  const fromStrings = collectTerms(params.fromEmailAddrList, params.addressTerms?.fromStrings);
  const toStrings = collectTerms(params.toEmailAddrList, params.addressTerms?.toStrings);
  return fromStrings || toStrings ? { fromStrings, toStrings } : undefined;
}

function collectTerms(...lists: (readonly string[] | undefined)[]): string[] | undefined {
  const terms = lists.flatMap((list) => list?.map((term) => term.trim()) ?? []).filter(Boolean);
  return terms.length > 0 ? [...new Set(terms)] : undefined;
}
