import type { ComposeMailValue } from 'corvane-core-sdk';
import { useCallback, useSyncExternalStore } from 'react';
import type { Composer } from '../tabs/composeWindows.ts';

/** Renders synchronously on every update, as controlled inputs and the send lock need. */
export function useComposerValue(composer: Composer): ComposeMailValue {
  const subscribe = useCallback((onChange: () => void) => composer.onUpdate(onChange), [composer]);
  return useSyncExternalStore(subscribe, () => composer.value);
}
