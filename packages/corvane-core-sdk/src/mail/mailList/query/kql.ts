/*
 * Translates mail list parameters into one query expression for the API gateway. Each parameter
 * becomes a condition or undefined; `allPresent` drops the undefined ones and joins the rest with
 * AND, while `anyOf` joins the values of one parameter with OR. The date range is resolved first,
 * and its failure is returned in place of an expression.
 */
import type { EitherResult } from 'corvane-err-utils';
import { createTypeSafeMsKql, type QueryExpression, type SafeTimeZoneInfo } from 'corvane-utils';
import { NotEffectiveFolderIds } from '../../constants/index.ts';
import { resolveDateRange } from './dateRange.ts';
import type { MailListQueryParams } from './queryParams.ts';

/**
 * The properties a condition may name, with the type of value each one takes.
 */
interface MailProperties {
  folderId: string;
  tagId: string;
  isRead: boolean;
  hasAttachments: boolean;
  date: Date;
  size: number;
  subject: string;
  body: string;
  attachname: string;
  fromEmail: string;
  toEmail: string;
  /** The sender's name and address, searched as free text. */
  from: string;
  to: string;
}

export const queryMailListKQL = createTypeSafeMsKql<MailProperties>();

const kql = queryMailListKQL;
/**
 * Keyed by the names used in `searchFieldList`, so that `matchKeyword` can look up a chosen field
 * directly.
 */
const keywordProperties = {
  Subject: 'subject',
  MailBody: 'body',
  MailAttachment: 'attachname',
} as const;

/** The AND of the conditions that are present. Without any, it matches every mail. */
export function allPresent(...conditions: (QueryExpression | undefined)[]): QueryExpression {
  return kql.and(...conditions.filter((condition) => condition !== undefined));
}

/** The OR of one condition per value; undefined when there is no value. */
export function anyOf<Value>(
  values: readonly Value[] | undefined,
  toCondition: (value: Value) => QueryExpression,
): QueryExpression | undefined {
  // A single value gives its bare condition, without an OR around it, and an empty list gives
  // undefined, which `allPresent` then leaves out.
  const conditions = values?.map(toCondition) ?? [];
  return conditions.length > 1 ? kql.or(...conditions) : conditions[0];
}

export function ifPresent<Value>(
  value: Value | undefined,
  toCondition: (value: Value) => QueryExpression,
): QueryExpression | undefined {
  // Tests for undefined rather than truthiness, because false is a real condition: `hasRead:
  // false` must select unread mail.
  return value === undefined ? undefined : toCondition(value);
}

/** Translates list parameters for the API gateway. Fails for an invalid date range. */
export function convertQueryParamsToKQL(
  params: MailListQueryParams,
  timeZone: SafeTimeZoneInfo,
): EitherResult<QueryExpression> {
  const inFolder = (id: string) => kql.equal('folderId', id);
  // Flags are matched through `tagId` as well, so a query with both a tag and a flag requires a
  // mail to carry both.
  const hasTag = (id: string) => kql.equal('tagId', id);
  const isFrom = (email: string) => kql.equal('fromEmail', email);
  const isTo = (email: string) => kql.equal('toEmail', email);
  // Without a range both times are undefined, and a static range such as '7D' sets only
  // `startTime`. `endTime` is the midnight after the last day, hence `lessThan` below.
  return resolveDateRange(params.dateRange, timeZone).applyOnOk(({ startTime, endTime }) =>
    allPresent(
      ifPresent(params.folderId, inFolder),
      ifPresent(params.tagId, hasTag),
      ifPresent(params.flagId, hasTag),
      ifPresent(params.hasRead, (isRead) => kql.equal('isRead', isRead)),
      params.onlyEffectiveFolder
        ? { operator: 'NOT', expression: kql.or(...NotEffectiveFolderIds.map(inFolder)) }
        : undefined,
      matchKeyword(params),
      anyOf(params.fromEmailAddrList, isFrom),
      anyOf(params.toEmailAddrList, isTo),
      anyOf(params.chatEmailAddrList, (email) => kql.or(isFrom(email), isTo(email))),
      anyOf(params.addressTerms?.fromStrings, (term) => kql.contain('from', term)),
      anyOf(params.addressTerms?.toStrings, (term) => kql.contain('to', term)),
      ifPresent(params.hasAttachment, (has) => kql.equal('hasAttachments', has)),
      ifPresent(startTime, (time) => kql.greaterThanOrEqual('date', new Date(time))),
      ifPresent(endTime, (time) => kql.lessThan('date', new Date(time))),
    ),
  );
}

/** Like the web-mail search, a search of all fields also finds senders and recipients. */
function matchKeyword({ keywordParams }: MailListQueryParams): QueryExpression | undefined {
  const keyword = keywordParams?.keyword.trim();
  // A keyword of only spaces is empty after trimming and adds no condition.
  if (!keyword) return undefined;
  const all = Object.values(keywordProperties);
  const chosen = keywordParams?.searchFieldList?.map((field) => keywordProperties[field]) ?? [];
  // No chosen field means the same as all three. Subject and MailBody alone give an OR of two
  // properties; all three, or none, give an OR of five.
  const isAll = chosen.length === 0 || all.every((property) => chosen.includes(property));
  const properties = isAll ? ([...all, 'from', 'to'] as const) : chosen;
  return anyOf(properties, (property) => kql.contain(property, keyword));
}
