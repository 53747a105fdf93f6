import { useCallback, useMemo, useRef, useSyncExternalStore } from 'react';
import type { TabController, TabInfo } from '#web/service/tabs/index.ts';

const looksAlike = (one: TabInfo, other: TabInfo | undefined) =>
  one.key === other?.key && one.title === other.title && one.closable === other.closable;

/** The open tabs, but not their state, which changes with every opened mail and doesn't show in the bar. */
export function useTabBarState(controller: TabController) {
  const { subscribeToChanges, focus, remove } = controller;
  const latest = useRef(controller.tabInfos);
  const getTabs = useCallback(() => {
    const { tabInfos } = controller;
    const isSame =
      tabInfos.length === latest.current.length &&
      tabInfos.every((tab, index) => looksAlike(tab, latest.current[index]));
    if (!isSame) latest.current = tabInfos;
    return latest.current;
  }, [controller]);
  const tabInfos = useSyncExternalStore(subscribeToChanges, getTabs);
  const focusedTabKey = useSyncExternalStore(subscribeToChanges, () => controller.focusedTabKey);
  return useMemo(
    () => ({ tabInfos, focusedTabKey, focus, remove }),
    [tabInfos, focusedTabKey, focus, remove],
  );
}
