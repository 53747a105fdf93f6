import { createContext, type SetStateAction, useRef, useState } from 'react';
import { mergeKept, pickEdited, type UnsavedEdits, useUnfinishedEntry } from '#web/hooks/index.ts';

/**
 * A rule editor's fields pass it the change that they would make if what is being typed were entered
 * now, and undefined once nothing is.
 */
export const TypingContext = createContext<(enter: (() => void) | undefined) => void>(
  () => undefined,
);

/** What a rule editor holds, and what of it its backup needs. */
export function useRuleValues<Values extends object>(
  initial: Values,
  edits: Pick<UnsavedEdits, 'mark'>,
) {
  const [values, setValues] = useState(initial);
  const unfinished = useUnfinishedEntry<Values>(edits);
  const isTyping = useRef(false);

  function change(next: SetStateAction<Values>): void {
    if (!isTyping.current) setValues(next);
    else unfinished.note(next instanceof Function ? next(values) : next);
  }

  function noteTyping(enter: (() => void) | undefined): void {
    isTyping.current = true;
    if (enter) enter();
    else unfinished.note(undefined);
    isTyping.current = false;
  }

  return {
    values,
    change,
    noteTyping,
    hasEdits: values !== initial || unfinished.exists,
    readEdits: () => pickEdited(unfinished.read() ?? values, initial),
    restore: (kept: Partial<Values>) => setValues((current) => mergeKept(current, kept, initial)),
  };
}
