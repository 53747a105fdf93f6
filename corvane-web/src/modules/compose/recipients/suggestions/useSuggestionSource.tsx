import type { SuggestionSource } from 'corvane-component';
import { useMemo } from 'react';
import { PeopleSuggestionItem } from '#web/modules/people/index.ts';
import { DepartmentMailGroupAddButton } from '../groups/DepartmentMailGroupAddButton.tsx';
import type { Recipient } from '../resolution/matching.ts';
import type { SuggestionEntry, SuggestionQuery } from './suggestionQueries.ts';

const recipientSuggestionEstimatedItemHeight = 46;

interface Options {
  header?: string;
  /** With it, a colleague's row offers the mail group of their department. */
  onAddMailGroup?: (group: Recipient) => void;
}

function convertSearchResultToSuggestionOptions(
  entries: SuggestionEntry[],
  keyword: string,
  onAddMailGroup: Options['onAddMailGroup'],
) {
  return entries.map(({ recipients }) => ({
    mailboxes: recipients.map((it) => ({ addr: it.displayEmail, name: it.displayName })),
    label: recipients.map(({ displayEmail, displayName, departmentId }) => (
      <PeopleSuggestionItem
        key={displayEmail}
        address={displayEmail}
        name={displayName}
        departmentId={departmentId}
        highlightKeywords={[keyword]}
        extraActionHoverShow={
          departmentId &&
          onAddMailGroup && (
            <DepartmentMailGroupAddButton departmentId={departmentId} onClick={onAddMailGroup} />
          )
        }
      />
    )),
  }));
}

export function useSuggestionSource(
  query: SuggestionQuery,
  { header, onAddMailGroup }: Options = {},
): SuggestionSource {
  return useMemo(
    () => ({
      query: async (keyword) =>
        convertSearchResultToSuggestionOptions(
          (await query(keyword)) ?? [],
          keyword,
          onAddMailGroup,
        ),
      virtual: true,
      itemHeight: recipientSuggestionEstimatedItemHeight,
      header,
    }),
    [query, header, onAddMailGroup],
  );
}
