import type { EventParticipant } from 'corvane-core-sdk';
import { useEffect, useState } from 'react';
import { type CoreSDK, useCoreSDK } from '#web/hooks/index.ts';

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
export function useParticipantSuggestions(kind: 'people' | 'rooms', keyword: string) {
  const sdk = useCoreSDK();
  const [suggestions, setSuggestions] = useState<readonly EventParticipant[]>([]);
  useEffect(() => {
    let isCurrent = true;
    async function load() {
      const found = await search(sdk, kind, keyword.trim());
      if (isCurrent) setSuggestions(found);
    }
    const timer = setTimeout(load, keyword ? debounceMs : 0);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [sdk, kind, keyword]);
  return suggestions;
}
