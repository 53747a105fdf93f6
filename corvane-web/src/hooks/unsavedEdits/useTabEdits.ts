import { useObservable } from 'corvane-component';
import { useEffect, useEffectEvent, useState } from 'react';
import { useTabRemoveListener } from '#web/service/tabs/useTabRemoveListener.ts';
import { useUnsavedEdits } from './useUnsavedEdits.ts';

/**
 * Asks before a closed tab, the history or another feature takes a form away. Until the user
 * agrees, `shownState` stays the one with the form.
 */
export function useTabEdits<State extends object>({
  tabState,
  pushState,
  hasSameForm,
}: {
  tabState: State;
  pushState: (state: State) => void;
  hasSameForm: (one: State, other: State) => boolean;
}) {
  const edits = useUnsavedEdits();
  const hasEdits = useObservable(edits.exist);
  useTabRemoveListener(({ tryPrevent }) => {
    if (!edits.exist.getValue()) return;
    tryPrevent(({ focus, forceRemove }) => {
      focus();
      void edits.confirmLeave(forceRemove);
    });
  });

  const [lastState, setLastState] = useState(tabState);
  const isMoved = hasEdits && !hasSameForm(lastState, tabState);
  if (!isMoved && lastState !== tabState) setLastState(tabState);
  const askAfterMove = useEffectEvent(() => {
    const stay = () => pushState(lastState);
    void edits.confirmLeave(() => undefined, stay);
  });
  useEffect(() => {
    if (isMoved) askAfterMove();
  }, [isMoved]);

  return { edits, shownState: isMoved ? lastState : tabState };
}
