import { useEffect, useEffectEvent } from 'react';
import { useCurrentTab } from '#web/hooks/host/index.ts';
import type { TabRemoveListener } from './tabTypes.ts';

/** Lets a view keep its tab open, for example to ask about unsaved changes. */
export function useTabRemoveListener(listener: TabRemoveListener): void {
  const { addRemoveListener } = useCurrentTab();
  const onRemove = useEffectEvent(listener);
  useEffect(() => addRemoveListener((event) => onRemove(event)), [addRemoveListener]);
}
