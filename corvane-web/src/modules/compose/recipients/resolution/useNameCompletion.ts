import { type Person, uniqueByEmail } from 'corvane-spec';
import { useEffect, useReducer, useRef } from 'react';
import type { RecipientList } from '../useRecipientList.ts';
import { exactRecipient } from './matching.ts';
import { maxParallelQueries, type QueryProfiles } from './rows.ts';

/** Each update renders the field, and hundreds of names can be on their way. */
const updateIntervalMs = 250;

/**
 * Replaces newly entered names and employee numbers that denote exactly one active account. Half a name
 * stays as it is, even with a single match: only the user can know whom it means.
 */
export function useNameCompletion(list: RecipientList, queryProfiles: QueryProfiles | undefined) {
  const queued = useRef(new Set<string>()).current;
  /** The queued names, and those whose outcome the field doesn't show yet. */
  const checking = useRef(new Set<string>()).current;
  const running = useRef<Promise<void>>(undefined);
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  useEffect(() => () => queued.clear(), [queued]);

  function writeBack(completed: ReadonlyMap<string, Person>) {
    const latest = list.valueRef.current;
    if (!latest.some(({ email }) => completed.has(email))) return;
    const next = latest.map((entry) => completed.get(entry.email) ?? entry);
    list.write(uniqueByEmail(next));
  }

  async function findRecipient(query: QueryProfiles, text: string): Promise<Person | undefined> {
    const found = await query(text);
    // A namesake could be on the next page.
    return found.isOk() && !found.value.hasMore
      ? exactRecipient(text, found.value.profiles)
      : undefined;
  }

  async function drain(query: QueryProfiles) {
    const completed = new Map<string, Person>();
    let shownAt = 0;
    while (queued.size > 0) {
      const slice = [...queued].slice(0, maxParallelQueries);
      await Promise.all(
        slice.map(async (text) => {
          const recipient = await findRecipient(query, text);
          if (recipient) completed.set(text, recipient);
        }),
      );
      for (const text of slice) queued.delete(text);
      const now = performance.now();
      if (queued.size > 0 && now - shownAt < updateIntervalMs) continue;
      shownAt = now;
      writeBack(completed);
      completed.clear();
      for (const text of checking) if (!queued.has(text)) checking.delete(text);
      refresh();
    }
    running.current = undefined;
  }

  function onInputChange(next: Person[]) {
    const known = new Set(list.valueRef.current.map(({ email }) => email));
    list.write(next);
    lookUp(next.filter(({ email }) => !known.has(email) && !email.includes('@')));
  }

  function lookUp(names: readonly Person[]) {
    if (!queryProfiles || names.length === 0) return;
    for (const { email } of names) {
      queued.add(email);
      checking.add(email);
    }
    refresh();
    running.current ??= drain(queryProfiles);
  }

  return {
    onInputChange,
    isChecking: (text: string) => checking.has(text),
    /** Also looks up names again that could not be completed before. */
    async complete() {
      await running.current;
      lookUp(list.valueRef.current.filter(({ email }) => !email.includes('@')));
      await running.current;
    },
  };
}
