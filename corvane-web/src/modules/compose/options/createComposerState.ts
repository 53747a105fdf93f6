import { useState } from 'react';
import type { Composer } from '../tabs/composeWindows.ts';

/**
 * Returns a state hook for a choice that the compose model doesn't hold. The choice stays with the
 * composer when that moves between a tab and a popup window.
 */
export function createComposerState<Value>() {
  const values = new WeakMap<Composer, Value>();
  return function useComposerState(composer: Composer) {
    const [value, setValue] = useState(() => values.get(composer));
    function update(next: Value): void {
      values.set(composer, next);
      setValue(next);
    }
    return [value, update] as const;
  };
}
