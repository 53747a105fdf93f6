import { useRunningFn } from 'corvane-component';
import { createSerialQueue } from 'corvane-utils';
import { useState } from 'react';

/**
 * For a control that saves each change at once: it shows a click immediately, and takes it back if saving
 * fails. Of quick changes, the last one counts. `onSave` ends when `saved` has its new value.
 */
export function useSavedChoice<Value>(saved: Value, onSave: (value: Value) => Promise<unknown>) {
  const [inOrder] = useState(createSerialQueue);
  const [chosen, setChosen] = useState(saved);
  const [isSaving, save] = useRunningFn((value: Value) => inOrder(() => onSave(value)));
  function choose(value: Value) {
    setChosen(value);
    void save(value);
  }
  return [isSaving ? chosen : saved, choose] as const;
}
