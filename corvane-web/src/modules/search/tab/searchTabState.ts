import {
  isMailListQueryDateStaticRange,
  type MailListQueryDateRange,
  type MailListQueryParams,
  type MailSearchField,
} from 'corvane-core-sdk';
import { MailListFilterMode } from 'corvane-interface';
import { isEmailAddress } from 'corvane-spec';
import type { QueryState } from '#web/service/tabs/index.ts';

export type SearchType = 'mail' | 'attachment';
export const DEFAULT_SEARCH_TYPE = 'mail';

export interface SearchParams extends MailListQueryParams {
  /** The senders and recipients are typed fragments rather than whole email addresses. */
  addressTextSearch?: boolean;
}

export interface SearchTabParams {
  searchType?: SearchType;
  mailListQueryParams: SearchParams;
  locateMailId?: string;
  locateSessionId?: string;
  filterMode?: MailListFilterMode;
  /** Every filter that was used in this tab, in the order of first use. */
  usedFilterKeyList?: readonly string[];
  accountId?: string;
}

const filterFields = [
  ...['folderId', 'flagId', 'tagId', 'keyword', 'searchFieldList', 'fromList', 'toList'],
  ...['chatList', 'dateRange', 'hasRead', 'hasAttachment'],
] as const;

export const searchTabStateFields = [
  ...['searchType', 'addressTextSearch', ...filterFields],
  ...['locateMailId', 'locateSessionId', 'accountId', 'filterMode', 'usedFilterKeys'],
] as const;

export type SearchTabState = QueryState<(typeof searchTabStateFields)[number]>;

const keywordFields: readonly MailSearchField[] = ['Subject', 'MailBody', 'MailAttachment'];

const withoutAbsent = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;

/** A comma inside an entry, as in "Smith, John", is escaped with a backslash. */
const encodeEntries = (entries: readonly string[] | undefined) =>
  entries?.map((entry) => entry.replace(/[\\,]/g, '\\$&')).join(',') || undefined;

const decodeEntries = (text: string | undefined) =>
  text?.match(/(?:\\.|[^,])+/gs)?.map((entry) => entry.replace(/\\(.)/gs, '$1'));

const encodeBooleanToString = (value: boolean | undefined) => value?.toString();

const decodeBoolean = (text: string | undefined) =>
  text === 'true' || text === 'false' ? text === 'true' : undefined;

function encodeDayRange(range: MailListQueryDateRange | undefined): string | undefined {
  if (typeof range !== 'object') return range;
  return [range.start, range.end].map(({ y, m, d }) => `${y}-${m}-${d}`).join('_');
}

function decodeDayRange(text = ''): MailListQueryDateRange | undefined {
  if (isMailListQueryDateStaticRange(text)) return text;
  const [start, end] = [...text.matchAll(/(\d{4})-(\d\d?)-(\d\d?)/g)].map(([, y, m, d]) => ({
    y: Number(y),
    m: Number(m),
    d: Number(d),
  }));
  return start && end && { start, end };
}

/** The attachment search compares whole email addresses, so a fragment would match nothing. */
function restrictToEmailAddresses(params: SearchParams): SearchParams {
  return {
    ...params,
    addressTextSearch: undefined,
    fromEmailAddrList: params.fromEmailAddrList?.filter(isEmailAddress),
    toEmailAddrList: params.toEmailAddrList?.filter(isEmailAddress),
  };
}

export function encodeMailSearchTabState(params: SearchTabParams): SearchTabState {
  const { searchType, mailListQueryParams, filterMode, usedFilterKeyList = [] } = params;
  const query =
    searchType === 'attachment'
      ? restrictToEmailAddresses(mailListQueryParams)
      : mailListQueryParams;
  const filters = withoutAbsent({
    folderId: query.folderId,
    flagId: query.flagId,
    tagId: query.tagId,
    keyword: query.keywordParams?.keyword,
    searchFieldList: query.keywordParams?.searchFieldList?.join(','),
    fromList: encodeEntries(query.fromEmailAddrList),
    toList: encodeEntries(query.toEmailAddrList),
    chatList: encodeEntries(query.chatEmailAddrList),
    dateRange: encodeDayRange(query.dateRange),
    hasRead: encodeBooleanToString(query.hasRead),
    hasAttachment: encodeBooleanToString(query.hasAttachment),
  });
  const newFilterKeys = Object.keys(filters).filter((key) => !usedFilterKeyList.includes(key));
  return withoutAbsent({
    searchType: searchType === DEFAULT_SEARCH_TYPE ? undefined : searchType,
    addressTextSearch: query.addressTextSearch ? 'true' : undefined,
    ...filters,
    locateMailId: params.locateMailId,
    locateSessionId: params.locateSessionId,
    accountId: params.accountId,
    filterMode: filterMode === MailListFilterMode.ALL ? undefined : filterMode,
    usedFilterKeys: [...usedFilterKeyList, ...newFilterKeys].join(','),
  });
}

export type DecodedSearchTab = ReturnType<typeof decodeMailSearchTabState>;

/** A route can hold anything; what can't be read counts as absent. */
export function decodeMailSearchTabState(state: SearchTabState) {
  const { keyword } = state;
  const searchFieldList = state.searchFieldList
    ?.split(',')
    .flatMap((name) => keywordFields.filter((field) => field === name));
  const searchType: SearchType = state.searchType === 'attachment' ? 'attachment' : 'mail';
  return {
    searchType,
    mailListQueryParams: withoutAbsent<SearchParams>({
      addressTextSearch: decodeBoolean(state.addressTextSearch),
      folderId: state.folderId,
      flagId: state.flagId,
      tagId: state.tagId,
      keywordParams:
        keyword === undefined ? undefined : withoutAbsent({ keyword, searchFieldList }),
      fromEmailAddrList: decodeEntries(state.fromList),
      toEmailAddrList: decodeEntries(state.toList),
      chatEmailAddrList: decodeEntries(state.chatList),
      dateRange: decodeDayRange(state.dateRange),
      hasRead: decodeBoolean(state.hasRead),
      hasAttachment: decodeBoolean(state.hasAttachment),
    }),
    locateMailId: state.locateMailId,
    locateSessionId: state.locateSessionId,
    filterMode:
      Object.values(MailListFilterMode).find((mode) => mode === state.filterMode) ??
      MailListFilterMode.ALL,
    usedFilterKeyList: decodeEntries(state.usedFilterKeys) ?? [],
    accountId: state.accountId,
  };
}

export function toMailListQueryParams({
  addressTextSearch,
  ...params
}: SearchParams): MailListQueryParams {
  if (!addressTextSearch) return params;
  const { fromEmailAddrList: fromStrings, toEmailAddrList: toStrings, ...others } = params;
  return {
    ...others,
    addressTerms: { fromStrings: fromStrings?.slice(), toStrings: toStrings?.slice() },
  };
}

/** What the result list asks for. The same query finds the results that were requested ahead. */
export const toResultQuery = (params: SearchParams): MailListQueryParams => ({
  ...toMailListQueryParams(params),
  forceUseSearch: true,
});
