import type { MailSearchField } from 'corvane-core-sdk';
import { isEmailAddress } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import type { SearchParams } from '../tab/searchTabState.ts';

export interface SearchFormValues
  extends Pick<SearchParams, 'folderId' | 'tagId' | 'hasRead' | 'hasAttachment' | 'dateRange'> {
  keyword?: string;
  keywordFields?: readonly MailSearchField[];
  senders?: readonly MailBoxDisplayItem[];
  recipients?: readonly MailBoxDisplayItem[];
  accountId?: string;
}

export function hasSearchAddressText({ senders = [], recipients = [] }: SearchFormValues): boolean {
  return [...senders, ...recipients].some(({ addr }) => !isEmailAddress(addr));
}

export function toSearchParams(values: SearchFormValues): SearchParams {
  const { folderId, tagId, hasAttachment, hasRead, dateRange } = values;
  const keyword = values.keyword?.trim();
  return {
    folderId,
    tagId,
    hasAttachment,
    hasRead,
    dateRange,
    addressTextSearch: hasSearchAddressText(values) || undefined,
    keywordParams: keyword ? { keyword, searchFieldList: values.keywordFields } : undefined,
    fromEmailAddrList: values.senders?.map(({ addr }) => addr),
    toEmailAddrList: values.recipients?.map(({ addr }) => addr),
  };
}
