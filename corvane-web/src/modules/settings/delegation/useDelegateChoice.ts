import type { SharedMember, SharedMemberRef } from 'corvane-request-routes';
import { isSameEmail } from 'corvane-spec';
import { getReactiveValueUntil } from 'corvane-utils';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { useCoreSDK, useUserSetting } from '#web/hooks/index.ts';

export const toMemberRef = (email: string): SharedMemberRef => ({ value: email, type: 'USER' });

/**
 * The colleagues who are chosen in a form, and `unknown`: what was typed for others and left before they
 * were found. These join the colleagues if the directory has them.
 */
export function useDelegateChoice(editingItem: SharedMember | undefined) {
  const { peopleSDK } = useCoreSDK();
  const ownEmail = useUserSetting('email');
  const [members, setMembers] = useState<SharedMemberRef[]>(editingItem ? [editingItem] : []);
  const [unknown, setUnknown] = useState<{ text: string; problem?: 'noMatch' | 'failed' }[]>([]);

  async function lookUp(text: string) {
    const search = peopleSDK.getDirectoryAccountListRM(text);
    if (search.value.error) await search.reload();
    await getReactiveValueUntil(search, ({ isLoading }) => !isLoading);
    const { entries = [], error } = search.value;
    const isMeant = ({ email, name }: { email: string; name?: string }) =>
      isSameEmail(email, text) || name?.toLowerCase() === text.toLowerCase();
    const [found, ...others] = entries.filter(isMeant);
    const isFound = found && others.length === 0 && found.email !== ownEmail;
    // At once, for a form that is being submitted.
    flushSync(() => {
      setUnknown((current) =>
        current.flatMap((one) => {
          if (one.text !== text) return one;
          return isFound ? [] : { text, problem: error ? 'failed' : 'noMatch' };
        }),
      );
      if (!isFound) return;
      setMembers((current) =>
        current.some(({ value }) => isSameEmail(value, found.email))
          ? current
          : [...current, toMemberRef(found.email)],
      );
    });
  }

  return {
    members,
    unknown,
    /** Resolves once everybody is looked up who isn't known yet. */
    complete: () => Promise.all(unknown.map(({ text }) => lookUp(text))),
    leave(text: string) {
      setUnknown((current) => [...current.filter((one) => one.text !== text), { text }]);
      void lookUp(text);
    },
    choose(values: string[]) {
      const isUnknown = (value: string) => unknown.some(({ text }) => text === value);
      setUnknown(unknown.filter(({ text }) => values.includes(text)));
      setMembers(values.filter((value) => !isUnknown(value)).map(toMemberRef));
    },
  };
}

export type DelegateChoice = ReturnType<typeof useDelegateChoice>;
