import { expect, it } from 'vitest';
import { getDefaultKeywordFields } from '../form/keywordFields.ts';
import {
  decodeMailSearchTabState,
  encodeMailSearchTabState,
  type SearchTabParams,
  type SearchTabState,
  toMailListQueryParams,
} from './searchTabState.ts';

it.each<[string, SearchTabParams, SearchTabState]>([
  [
    'leaves out the defaults',
    { searchType: 'mail', filterMode: 'all', mailListQueryParams: { toEmailAddrList: [] } },
    { usedFilterKeys: '' },
  ],
  [
    'keeps an empty keyword and a false flag',
    { mailListQueryParams: { keywordParams: { keyword: '' }, hasRead: false } },
    { keyword: '', hasRead: 'false', usedFilterKeys: 'keyword,hasRead' },
  ],
  [
    'remembers filters in the order of first use',
    {
      usedFilterKeyList: ['tagId'],
      mailListQueryParams: { keywordParams: { keyword: 'a' }, folderId: '2' },
    },
    { folderId: '2', keyword: 'a', usedFilterKeys: 'tagId,folderId,keyword' },
  ],
  [
    'drops address fragments from an attachment search',
    {
      searchType: 'attachment',
      mailListQueryParams: { addressTextSearch: true, fromEmailAddrList: ['jo', 'a@b.example'] },
    },
    { searchType: 'attachment', fromList: 'a@b.example', usedFilterKeys: 'fromList' },
  ],
])('%s', (_title, params, state) => {
  expect(encodeMailSearchTabState(params)).toStrictEqual(state);
});

it('reads back what it wrote', () => {
  const params = {
    searchType: 'mail',
    mailListQueryParams: {
      addressTextSearch: true,
      keywordParams: { keyword: 'a&b=c', searchFieldList: [] },
      fromEmailAddrList: ['Smith, John', 'back\\', 'slash\\,comma'],
      dateRange: { start: { y: 2025, m: 1, d: 31 }, end: { y: 2025, m: 12, d: 2 } },
      hasAttachment: false,
    },
    locateMailId: '2:1',
    filterMode: 'unread',
    accountId: 'second',
  } satisfies SearchTabParams;
  const decoded = decodeMailSearchTabState(encodeMailSearchTabState(params));
  expect(decoded).toMatchObject(params);
  expect(toMailListQueryParams(decoded.mailListQueryParams)).toEqual({
    ...params.mailListQueryParams,
    addressTextSearch: undefined,
    fromEmailAddrList: undefined,
    addressTerms: { fromStrings: params.mailListQueryParams.fromEmailAddrList },
  });
});

it('never starts an attachment search without a field', () => {
  const value = { subject: false, body: true, attachment: false };
  expect(getDefaultKeywordFields('mail', { value })).toEqual(['MailBody']);
  expect(getDefaultKeywordFields('attachment', { value })).toEqual(['MailAttachment', 'Subject']);
});
