/*
 * Adapts a suggestion query to the source object that the recipient inputs take. For each entry it
 * builds the mailboxes to insert and the rows to show, with the typed keyword highlighted.
 */
import type { SuggestionSource } from 'corvane-component';
import { type Person, personToMailBox, profileToPerson } from 'corvane-spec';
import { useMemo } from 'react';
import { PeopleSuggestionItem } from '#web/modules/people/index.ts';
import { DepartmentMailGroupAddButton } from '../groups/DepartmentMailGroupAddButton.tsx';
import type { SuggestionEntry, SuggestionQuery } from './suggestionQueries.ts';

const recipientSuggestionEstimatedItemHeight = 46;

interface Options {
  header?: string;
  /** With it, a colleague's row offers the mail group of their department. */
  onAddMailGroup?: (group: Person) => void;
}

function convertSearchResultToSuggestionOptions(
  entries: SuggestionEntry[],
  keyword: string,
  onAddMailGroup: Options['onAddMailGroup'],
) {
  // The mailboxes and labels of an entry follow the same recipient order. The group button needs
  // both a department id and a callback.
  return entries.map(({ recipients }) => ({
    mailboxes: recipients.map(profileToPerson).map(personToMailBox),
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
  // The options are compared one by one, so a new options object is harmless, but `query` and
  // `onAddMailGroup` must keep their identity between renders or the source is rebuilt.
  return useMemo(
    () => ({
      // A failed query, which yields undefined, shows as an empty list.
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
