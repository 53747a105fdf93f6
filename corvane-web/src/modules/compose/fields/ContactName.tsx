import { useObservable } from 'corvane-component';
import { useEffect, useReducer } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

/** A contact's display name. Empty while it loads, and for an unknown address. */
export function ContactName({ email }: { email: string }) {
  const { peopleSDK } = useCoreSDK();
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  useObservable(peopleSDK.displayInfoVersion);
  const known = peopleSDK.peekDisplayInfo(email);
  useEffect(() => {
    if (!known) void peopleSDK.loadDisplayInfo(email).then(rerender);
  }, [peopleSDK, email, known]);
  return known?.displayInfo?.displayName ?? '';
}
