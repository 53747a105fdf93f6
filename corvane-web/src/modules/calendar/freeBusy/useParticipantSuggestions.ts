import type { EventParticipant } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { type CoreSDK, useAsyncResult, useCoreSDK, useDebouncedValue } from '#web/hooks/index.ts';

const debounceMs = 150;

async function search({ peopleSDK }: CoreSDK, kind: 'people' | 'rooms', keyword: string) {
  if (kind === 'rooms') {
    const { searchResult } = await peopleSDK.getSearchMeetingRoomByKeyword(keyword);
    return searchResult.users.map(({ email, name }) => ({ email, displayName: name ?? '' }));
  }
  const found = keyword ? await peopleSDK.getContactsByKeyword({ keyword }) : undefined;
  const people = found?.isOk() ? found.value.result : [];
  return people.map(({ email, displayName = '' }) => ({ email, displayName }));
}

/** Without a keyword there are no people, but all rooms. A failed search suggests nothing. */
export function useParticipantSuggestions(
  kind: 'people' | 'rooms',
  keyword: string,
): readonly EventParticipant[] {
  const sdk = useCoreSDK();
  const settled = useDebouncedValue(keyword.trim(), debounceMs);
  const job = useCallback(() => search(sdk, kind, settled), [sdk, kind, settled]);
  return useAsyncResult(job).result ?? [];
}
