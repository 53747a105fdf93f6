import { useRef, useState } from 'react';
import type { UnsavedEdits } from './useUnsavedEdits.ts';

/**
 * For a form with lists, such as one of people: keeps what the form would hold if the text that is
 * being typed into a list were entered now, so that the form's backup has it.
 */
export function useUnfinishedEntry<Content>({ mark }: Pick<UnsavedEdits, 'mark'>) {
  const content = useRef<Content>(undefined);
  const [exists, setExists] = useState(false);
  return {
    /** Counts as an edit of the form. */
    exists,
    read: () => content.current,
    /** Call it with undefined once nothing is being typed. */
    note(next: Content | undefined): void {
      if (next === content.current) return;
      content.current = next;
      setExists(next !== undefined);
      mark();
    },
  };
}
