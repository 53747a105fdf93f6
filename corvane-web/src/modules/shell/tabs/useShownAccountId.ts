import { useSyncExternalStore } from 'react';
import type { TabController } from '#web/service/tabs/index.ts';

/** The account of the focused tab. Undefined for tabs of the default account. */
export function useShownAccountId(tabController: TabController): string | undefined {
  // Nothing else of the tabs, since all around them would render again with every opened mail.
  return useSyncExternalStore(tabController.subscribeToChanges, () => {
    const { tabInfos, focusedTabKey } = tabController;
    const tab = tabInfos.find(({ key }) => key === focusedTabKey);
    const { accountId }: { accountId?: unknown } = { ...tab?.props, ...tab?.state };
    return typeof accountId === 'string' ? accountId : undefined;
  });
}
