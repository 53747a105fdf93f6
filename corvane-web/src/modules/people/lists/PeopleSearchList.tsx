import type { PeopleProfile } from 'corvane-request-routes';
import type { ReactNode } from 'react';
import { useApp, useDebouncedValue } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  searchDelayMs,
  useSearchDirectoryAccountList,
  useSearchPersonalContact,
  useSearchSharedContactList,
} from '../data/searchHooks.ts';
import { ContactsDetail } from '../detail/ContactsDetail.tsx';
import { SharedContactDetail } from '../detail/SharedContactDetail.tsx';
import { PeopleNavKey } from '../peopleNavigation.ts';
import { ListHeader, ListSearch } from '../tab/paneParts.tsx';
import { toSharedRow } from './organisationLists.tsx';
import { PeopleList, type PeopleListRow, toRow } from './PeopleList.tsx';
import type { ListState } from './paging.tsx';

const { Directory, Contacts, SharedContacts } = PeopleNavKey;

interface SearchProps {
  keyword: string;
  searchType: PeopleNavKey;
  selectedPeople: string | undefined;
  onPeopleClick: (id: string) => void;
}

function Results(props: ListState & { list: PeopleListRow[]; highlightKey: string | undefined }) {
  const { t } = useTranslation();
  const label = t('people.search.results');
  return (
    <>
      <ListHeader title={label} />
      <PeopleList {...props} label={label} emptyText={t('people.picker.noMatches')} />
    </>
  );
}

function DirectoryAndPersonalContactSearchList(props: SearchProps) {
  const isContacts = props.searchType === Contacts;
  const accounts = useSearchDirectoryAccountList(isContacts ? '' : props.keyword);
  const contacts = useSearchPersonalContact(isContacts ? props.keyword : '');
  const { dataList, ...state } = isContacts ? contacts : accounts;
  const idOf = ({ id, displayEmail }: PeopleProfile) => (isContacts && id) || displayEmail;
  const list = dataList.map((one) => toRow(one, idOf(one), props.onPeopleClick));
  return <Results {...state} list={list} highlightKey={props.selectedPeople} />;
}

function SharedContactSearchList({ keyword, selectedPeople, onPeopleClick }: SearchProps) {
  const { dataList, ...state } = useSearchSharedContactList(keyword);
  const list = dataList.map((contact) => toSharedRow(contact, onPeopleClick));
  return <Results {...state} list={list} highlightKey={selectedPeople} />;
}

/** A search field above its results, or above `children` while it is blank. */
export function PeopleSearchList({
  onKeywordChange,
  children,
  ...search
}: SearchProps & { onKeywordChange: (keyword: string) => void; children: ReactNode }) {
  const { t } = useTranslation();
  const keyword = useDebouncedValue(search.keyword, searchDelayMs, { leading: true });

  function renderResults() {
    if (search.searchType === SharedContacts) {
      return <SharedContactSearchList {...search} keyword={keyword} />;
    }
    if (search.searchType !== Directory && search.searchType !== Contacts) return null;
    // With a new key, the directory search doesn't wait for the keyword a second time.
    return <DirectoryAndPersonalContactSearchList key={keyword} {...search} keyword={keyword} />;
  }

  return (
    <>
      <ListSearch
        label={t('people.search.placeholder.word')}
        value={search.keyword}
        onChange={onKeywordChange}
      />
      {keyword.trim() && search.keyword.trim() ? renderResults() : children}
    </>
  );
}

export function PeopleSearchDetail({
  id,
  searchType,
  onDeleted,
}: {
  id: string;
  searchType: PeopleNavKey;
  onDeleted: () => void;
}) {
  const { editContact } = useApp().people;
  if (searchType === SharedContacts) return <SharedContactDetail id={id} />;
  if (searchType === Directory) return <ContactsDetail id={id} />;
  if (searchType !== Contacts) return null;
  const onEdit = editContact && (() => editContact({ contactId: id }));
  return <ContactsDetail id={id} onEdit={onEdit} onDeleted={onDeleted} />;
}
