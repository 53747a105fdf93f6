import { emailKey, type Person } from 'corvane-spec';

/** What a user has changed of a list of people, which others may have changed by the time it is used. */
export interface PeopleEdits {
  added: readonly Person[];
  removed: readonly Person[];
}

function without(people: readonly Person[], others: readonly Person[]): Person[] {
  const excluded = new Set(others.map(({ email }) => emailKey(email)));
  return people.filter(({ email }) => !excluded.has(emailKey(email)));
}

export const diffPeople = (saved: readonly Person[], edited: readonly Person[]): PeopleEdits => ({
  added: without(edited, saved),
  removed: without(saved, edited),
});

export const editPeople = (saved: readonly Person[], { added, removed }: PeopleEdits): Person[] => [
  ...without(saved, [...removed, ...added]),
  ...added,
];
