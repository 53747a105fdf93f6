import type { EventParticipant } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import { participantToPerson, personToParticipant, toPerson } from 'corvane-spec';
import { useCallback } from 'react';
import { type CoreSDK, useAsyncResult, useCoreSDK, useDebouncedValue } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { runSearch } from '#web/modules/people/index.ts';

const debounceMs = 150;
const noSuggestions: readonly EventParticipant[] = [];

export async function searchParticipants(
  { peopleSDK }: CoreSDK,
  kind: 'people' | 'rooms',
  keyword: string,
) {
  if (kind === 'rooms') {
    const { searchResult, error } = await runSearch(peopleSDK.searchMeetingRoomRM({ keyword }));
    const rooms = searchResult.users.map(toPerson).map(personToParticipant);
    return { suggestions: rooms, hasFailed: error !== undefined };
  }
  const found = keyword ? await peopleSDK.getContactsByKeyword({ keyword }) : undefined;
  const people = found?.isOk() ? found.value.result : [];
  return {
    suggestions: people.map(participantToPerson).map(personToParticipant),
    hasFailed: found?.isErr() ?? false,
  };
}

/** Without a keyword there are no people, but all rooms. */
export function useParticipantSuggestions(kind: 'people' | 'rooms', keyword: string) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const settled = useDebouncedValue(keyword.trim(), debounceMs);
  const { data, isLoading, reload } = useAsyncResult(
    useCallback(async () => ok(await searchParticipants(sdk, kind, settled)), [sdk, kind, settled]),
  );
  return {
    suggestions: data?.suggestions ?? noSuggestions,
    isSearching: isLoading || settled !== keyword.trim(),
    failure: data?.hasFailed ? t('people.picker.searchFailed') : undefined,
    reload,
  };
}
