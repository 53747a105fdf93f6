import type { Person } from 'corvane-spec';
import { useLayoutEffect, useMemo, useRef } from 'react';

export interface RecipientList {
  valueRef: { readonly current: readonly Person[] };
  write(next: Person[]): void;
}

/** The field's latest recipients, so that writes that finish before a render build on each other. */
export function useRecipientList(
  value: readonly Person[],
  onChange: (next: Person[]) => void,
): RecipientList {
  const valueRef = useRef(value);
  const notify = useRef(onChange);
  useLayoutEffect(() => {
    valueRef.current = value;
    notify.current = onChange;
  });
  // A request can outlive the field, whose recipients may by then be removed, or edited elsewhere.
  useLayoutEffect(
    () => () => {
      notify.current = () => undefined;
    },
    [],
  );
  return useMemo(
    () => ({
      valueRef,
      write(next) {
        valueRef.current = next;
        notify.current(next);
      },
    }),
    [],
  );
}
