import { isEmailAddress } from 'corvane-spec';
import { useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LogType, UserTrackingId } from '#web/service/tracking/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { getSearchedFields, useKeywordFields } from '../form/keywordFields.ts';
import { SearchFields } from '../form/SearchFields.tsx';
import { type SearchFormValues, toSearchParams } from '../form/searchFormValues.ts';
import { useDisplayNames } from '../mailViews.ts';
import type { DecodedSearchTab, SearchParams } from '../tab/searchTabState.ts';
import type { FilterData } from './filterGroups.ts';

const Correspondents = styled.p`
  margin: 0 0 8px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 13px;
  overflow-wrap: anywhere;
`;

/** Shows the tab's search. Every control but the keyword field searches as soon as it changes. */
export function QuickSearchForm({
  search: { searchType, mailListQueryParams: query, accountId },
  filterData,
  onSearch,
}: {
  search: DecodedSearchTab;
  filterData: FilterData | undefined;
  onSearch: (query: SearchParams, accountId: string | undefined) => void;
}) {
  const { t } = useTranslation();
  const { logSDK } = useCoreSDK();
  const { defaultFields } = useKeywordFields(searchType);
  const { keywordParams, fromEmailAddrList = [], toEmailAddrList = [] } = query;
  /** The search itself holds email addresses only, and not everyone is among the contacts. */
  const seenNames = useRef(new Map<string, string>()).current;
  for (const { value } of filterData?.from ?? []) seenNames.set(value.email, value.displayName);
  const { emailsWithName } = useDisplayNames({
    emailsWithDefaultName: Object.fromEntries(
      [...fromEmailAddrList, ...toEmailAddrList]
        .filter(isEmailAddress)
        .map((addr) => [addr, seenNames.get(addr) ?? '']),
    ),
  });
  const toEntry = (addr: string) => ({ addr, name: emailsWithName[addr]?.name ?? '' });

  const [draft, setDraft] = useState<{ query: SearchParams; values?: SearchFormValues }>({ query });
  if (draft.query !== query) setDraft({ query });
  const values: SearchFormValues = {
    ...query,
    accountId,
    keyword: keywordParams?.keyword,
    keywordFields: getSearchedFields(searchType, keywordParams ?? {}) ?? defaultFields,
    senders: fromEmailAddrList.map(toEntry),
    recipients: toEmailAddrList.map(toEntry),
    ...draft.values,
  };

  function submitSearchFormValues(changes: SearchFormValues = {}) {
    const merged = { ...values, ...changes };
    for (const { addr, name } of [...(merged.senders ?? []), ...(merged.recipients ?? [])]) {
      if (name) seenNames.set(addr, name);
    }
    logSDK.record({ logKey: UserTrackingId.Search.Click, logType: LogType.Exposure });
    setDraft({ query });
    onSearch(toSearchParams(merged), merged.accountId);
  }

  function handleChange(changes: SearchFormValues) {
    const waits = 'keyword' in changes || (changes.keywordFields && !values.keyword?.trim());
    if (waits) setDraft({ query, values: { ...draft.values, ...changes } });
    else submitSearchFormValues(changes);
  }

  return (
    <>
      {query.chatEmailAddrList && (
        <Correspondents>
          {t('search.correspondents', { addresses: query.chatEmailAddrList.join(listSeparator()) })}
        </Correspondents>
      )}
      <SearchFields
        searchType={searchType}
        values={values}
        onChange={handleChange}
        onSubmit={submitSearchFormValues}
      />
    </>
  );
}
