import { type TabController, useTabs } from '#web/service/tabs/index.ts';

/** The account of the focused tab. Undefined for tabs of the default account. */
export function useShownAccountId(tabController: TabController): string | undefined {
  const { tabInfos, focusedTabKey } = useTabs(tabController);
  const tab = tabInfos.find(({ key }) => key === focusedTabKey);
  const { accountId }: { accountId?: unknown } = { ...tab?.props, ...tab?.state };
  return typeof accountId === 'string' ? accountId : undefined;
}
