import { useMemo, useSyncExternalStore } from 'react';
import type { TabController } from './TabController.ts';

/** Follows the open tabs and the focus. The result keeps its identity until one of them changes. */
export function useTabs(controller: TabController | undefined) {
  if (!controller) throw new Error('TabController is not initialized.');
  const { subscribeToChanges, focus, remove } = controller;
  const tabInfos = useSyncExternalStore(subscribeToChanges, () => controller.tabInfos);
  const focusedTabKey = useSyncExternalStore(subscribeToChanges, () => controller.focusedTabKey);
  return useMemo(
    () => ({ tabInfos, focusedTabKey, focus, remove }),
    [tabInfos, focusedTabKey, focus, remove],
  );
}
