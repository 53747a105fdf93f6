import type { SendMailUser } from 'corvane-core-sdk';
import { useLayoutEffect, useMemo, useRef } from 'react';

export interface RecipientList {
  valueRef: { readonly current: readonly SendMailUser[] };
  write(next: SendMailUser[]): void;
}

/** The field's latest recipients, so that writes that finish before a render build on each other. */
export function useRecipientList(
  value: readonly SendMailUser[],
  onChange: (next: SendMailUser[]) => void,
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
