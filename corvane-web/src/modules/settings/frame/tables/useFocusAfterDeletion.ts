import { type FocusEvent, useEffect, useRef } from 'react';
import { noteTableControl } from '#web/components/index.ts';

/** Moves the focus from a deleted row to the same control of the row that takes its place. */
export function useFocusAfterDeletion() {
  const focused = useRef<{ control: Element; findSuccessor: () => HTMLElement | undefined }>(null);
  useEffect(() => {
    const isLost = document.activeElement === document.body;
    if (!focused.current || focused.current.control.isConnected || !isLost) return;
    focused.current.findSuccessor()?.focus();
  });
  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      focused.current = { control: target, findSuccessor: noteTableControl(target) };
    },
  };
}
