/*
 * Searches several people sources for a keyword and merges the hits into one list of suggestions.
 * The profile, shared contact and meeting room searches run side by side, and a source that was
 * not asked for yields undefined instead of a request. Hits are joined in that order, stripped of
 * empty addresses and deduplicated by email key.
 */
import type { PeopleSDK, SearchPeopleType } from 'corvane-core-sdk';
import { emailKey, type MailBox } from 'corvane-spec';
import type { ReactNode } from 'react';
import { deduplicateRecordArray } from '#web/utils/deduplicate.ts';
import { PeopleNavKey } from '../peopleNavigation.ts';
import { PeopleSuggestionItem, SharedContactSuggestionItem } from './PeopleSuggestionItem.tsx';
import { runSearch } from './runSearch.ts';

export interface PeopleSuggestion {
  mailBox: MailBox;
  label: ReactNode;
}

/**
 * Pairs the sources that one profile search covers with its own type names. Shared contacts and
 * meeting rooms are absent because they have separate searches.
 */
const searchPeopleTypes: [PeopleNavKey, SearchPeopleType][] = [
  [PeopleNavKey.Directory, 'directory'],
  [PeopleNavKey.Contacts, 'personalContact'],
  [PeopleNavKey.MailGroup, 'mailGroup'],
];

async function searchProfiles(
  peopleSDK: PeopleSDK,
  keyword: string,
  types: readonly PeopleNavKey[],
) {
  const searchPeopleTypeList = searchPeopleTypes.flatMap(([source, type]) =>
    types.includes(source) ? type : [],
  );
  // None of the wanted sources belongs to this search, so no request is made.
  if (searchPeopleTypeList.length === 0) return undefined;
  return runSearch(peopleSDK.getSearchPeopleRM({ keyword, searchPeopleTypeList }));
}

/** Searches the given sources, and suggests each email address once. */
export async function findPeopleSuggestions(
  peopleSDK: PeopleSDK,
  keyword: string,
  types: readonly PeopleNavKey[],
): Promise<{ suggestions: PeopleSuggestion[]; hasFailed: boolean }> {
  const [people, shared, rooms] = await Promise.all([
    searchProfiles(peopleSDK, keyword, types),
    types.includes(PeopleNavKey.SharedContacts)
      ? peopleSDK.getSearchSharedContactList(keyword)
      : undefined,
    types.includes(PeopleNavKey.MeetingRoom)
      ? runSearch(peopleSDK.searchMeetingRoomRM({ keyword }))
      : undefined,
  ]);

  const highlightKeywords = [keyword];
  const suggest = (address: string, name: string, departmentId?: string): PeopleSuggestion => ({
    mailBox: { addr: address, name },
    label: (
      <PeopleSuggestionItem
        address={address}
        name={name}
        departmentId={departmentId}
        highlightKeywords={highlightKeywords}
      />
    ),
  });
  const found: PeopleSuggestion[] = [
    ...Object.values(people?.searchResult ?? {})
      .flat()
      .map((it) => suggest(it.displayEmail, it.displayName, it.departmentId)),
    ...(shared?.entries ?? []).map((contact) => ({
      mailBox: { addr: contact.email, name: contact.name },
      label: (
        <SharedContactSuggestionItem contact={contact} highlightKeywords={highlightKeywords} />
      ),
    })),
    ...(rooms?.searchResult.users ?? []).map(({ email, name }) => suggest(email, name)),
  ];

  // Empty addresses go first, since the address is what the deduplication key is built from.
  const suggestions = deduplicateRecordArray(
    found.filter(({ mailBox }) => mailBox.addr),
    ({ mailBox }) => emailKey(mailBox.addr),
  );
  // One failed search sets the flag while hits from the others are still returned, so callers can
  // show both. Searches that were skipped are undefined and do not count as failed.
  return { suggestions, hasFailed: [people, shared, rooms].some((search) => search?.error) };
}
