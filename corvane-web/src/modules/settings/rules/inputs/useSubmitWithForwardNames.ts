import { createContext, useEffect, useLayoutEffect, useRef, useState } from 'react';

/** Resolves once a forward field has looked up the name that was typed into it. */
type CompleteName = () => Promise<unknown>;

/** Each forward field of a rule editor adds itself here while it is mounted. */
export const ForwardFieldsContext = createContext(new Set<CompleteName>());

/** Delays the submit of a rule editor until the names in its forward fields are completed. */
export function useSubmitWithForwardNames<Args extends unknown[]>(
  submit: (...args: Args) => unknown,
) {
  const [forwardFields] = useState(() => new Set<CompleteName>());
  const [afterRender, setAfterRender] = useState<() => void>();
  const isWaiting = useRef(false);
  const latestSubmit = useRef(submit);
  useLayoutEffect(() => {
    latestSubmit.current = submit;
  });
  useEffect(() => afterRender?.(), [afterRender]);

  async function submitWhenCompleted(...args: Args) {
    if (forwardFields.size === 0) return submit(...args);
    if (isWaiting.current) return;
    isWaiting.current = true;
    await Promise.all([...forwardFields].map((completeName) => completeName()));
    // `submit` sees the completed addresses only after they are rendered.
    await new Promise<void>((resolve) => setAfterRender(() => resolve));
    isWaiting.current = false;
    return latestSubmit.current(...args);
  }
  return { forwardFields, submit: submitWhenCompleted };
}
