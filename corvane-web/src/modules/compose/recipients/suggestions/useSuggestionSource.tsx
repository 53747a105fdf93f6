import type { MailboxSuggestion, SuggestionSource } from 'corvane-component';
import { useMemo } from 'react';
import { PersonOption } from './PersonOption.tsx';
import type { SuggestionEntry, SuggestionQuery } from './suggestionQueries.ts';

const recipientSuggestionEstimatedItemHeight = 46;

function convertSearchResultToSuggestionOptions(entries: SuggestionEntry[]): MailboxSuggestion[] {
  return entries.map(({ recipients }) => ({
    mailboxes: recipients.map((it) => ({ addr: it.displayEmail, name: it.displayName })),
    label: recipients.map(({ displayEmail, displayName }) => (
      <PersonOption key={displayEmail} email={displayEmail} name={displayName} />
    )),
  }));
}

export function useSuggestionSource(query: SuggestionQuery, header?: string): SuggestionSource {
  return useMemo(
    () => ({
      query: async (keyword) =>
        convertSearchResultToSuggestionOptions((await query(keyword)) ?? []),
      virtual: true,
      itemHeight: recipientSuggestionEstimatedItemHeight,
      header,
    }),
    [query, header],
  );
}
