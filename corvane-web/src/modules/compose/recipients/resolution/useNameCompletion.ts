import type { SendMailUser } from 'corvane-core-sdk';
import { useEffect, useRef, useState } from 'react';
import { deduplicateRecordArray } from '#web/utils/deduplicate.ts';
import type { RecipientList } from '../useRecipientList.ts';
import { exactRecipient, type Recipient } from './matching.ts';
import { maxParallelQueries, type QueryProfiles } from './rows.ts';

/** Replaces newly entered names and employee numbers that denote exactly one active account. */
export function useNameCompletion(list: RecipientList, queryProfiles: QueryProfiles | undefined) {
  const queued = useRef(new Set<string>()).current;
  const running = useRef<Promise<void>>(undefined);
  const [checking, setChecking] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => () => queued.clear(), [queued]);

  function writeBack(completed: ReadonlyMap<string, Recipient>) {
    const latest = list.valueRef.current;
    if (!latest.some(({ email }) => completed.has(email))) return;
    const next = latest.map((entry) => completed.get(entry.email) ?? entry);
    list.write(deduplicateRecordArray(next, ({ email }) => email.toLowerCase()));
  }

  async function drain(query: QueryProfiles) {
    while (queued.size > 0) {
      const slice = [...queued].slice(0, maxParallelQueries);
      const completed = new Map<string, Recipient>();
      await Promise.all(
        slice.map(async (text) => {
          const found = await query(text);
          // A namesake could be on the next page.
          if (found.isErr() || found.value.hasMore) return;
          const recipient = exactRecipient(text, found.value.profiles);
          if (recipient) completed.set(text, recipient);
        }),
      );
      for (const text of slice) queued.delete(text);
      writeBack(completed);
      setChecking(new Set(queued));
    }
    running.current = undefined;
  }

  function onInputChange(next: SendMailUser[]) {
    const known = new Set(list.valueRef.current.map(({ email }) => email));
    const names = next.filter(({ email }) => !known.has(email) && !email.includes('@'));
    list.write(next);
    if (!queryProfiles || names.length === 0) return;
    for (const { email } of names) queued.add(email);
    setChecking(new Set(queued));
    running.current ??= drain(queryProfiles);
  }

  return {
    onInputChange,
    isChecking: (text: string) => checking.has(text),
    whenCompleted: () => running.current,
  };
}
