import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { wait } from './wait.ts';

type ChangeState = () => void;

/**
 * Moves the focus to an element that a change of state is about to render. Returns the id for that
 * element, the function that changes the state and focuses it, and the one that changes the state and
 * returns the focus to the owner. Without `keyboard` both only change the state.
 */
export function useFocusTarget(owner: RefObject<HTMLElement | null>, keyboard = true) {
  const targetId = useRef<string>(undefined);
  const latest = useRef({ owner, keyboard });
  useLayoutEffect(() => {
    latest.current = { owner, keyboard };
  });

  const [{ focusTarget, focusOwner }] = useState(() => {
    const focus = (element: HTMLElement | null) => {
      element?.focus();
      return element !== null;
    };
    return {
      focusTarget(changeState: ChangeState) {
        if (!latest.current.keyboard) return changeState();
        targetId.current = `vlx-${crypto.randomUUID()}`;
        changeState();
        wait(() => focus(document.getElementById(targetId.current ?? '')));
      },
      focusOwner(changeState: ChangeState) {
        if (!latest.current.keyboard) return changeState();
        targetId.current = undefined;
        changeState();
        wait(() => focus(latest.current.owner.current));
      },
    };
  });
  return [targetId.current, focusTarget, focusOwner] as const;
}
