import { createContext, useEffect, useRef, useState } from 'react';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { hasJustRefused } from '#web/utils/index.ts';

/** Resolves once a field has its value, or to false if it fails to get it. */
type CompleteField = () => Promise<unknown> | undefined;

/**
 * Here, a rule editor's fields add themselves while they are mounted if they may have to wait for their
 * value: for the address of a typed name, or for a new folder.
 */
export const PendingFieldsContext = createContext(new Set<CompleteField>());

/** Delays the submit of a rule editor until its fields are completed. */
export function useSubmitWhenCompleted<Args extends unknown[]>(submit: (...args: Args) => unknown) {
  const [pendingFields] = useState(() => new Set<CompleteField>());
  const [afterRender, setAfterRender] = useState<() => void>();
  const isWaiting = useRef(false);
  const submitLatest = useStableCallback(submit);
  useEffect(() => afterRender?.(), [afterRender]);

  async function submitWhenCompleted(...args: Args) {
    if (hasJustRefused()) return;
    if (pendingFields.size === 0) return submit(...args);
    if (isWaiting.current) return;
    isWaiting.current = true;
    const completed = await Promise.all([...pendingFields].map((complete) => complete()));
    // `submit` sees the completed values only after they are rendered.
    await new Promise<void>((resolve) => setAfterRender(() => resolve));
    isWaiting.current = false;
    if (completed.includes(false)) return;
    return submitLatest(...args);
  }
  return { pendingFields, submit: submitWhenCompleted };
}
