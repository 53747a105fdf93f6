/*
 * Gives the header its ways into the settings: the quick panel in the right sidebar and the full
 * settings tab. The panel's code is loaded only when it is first rendered. The panel closes itself
 * through the same function that callers get as closeQuickSetting.
 */
import { lazy, type ReactNode, Suspense, useCallback } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { openSettingTab, useInvalidSettingMenuIds } from '#web/modules/settings/index.ts';
import type { TabController } from '#web/service/tabs/index.ts';
import type { OpenSetting } from '../../appInterface/useCreateAppInterface.ts';

/**
 * React's lazy expects a default export, so the named one is wrapped. It stays at module level
 * because a new lazy component on each render would remount the panel and lose its state.
 */
const QuickSettings = lazy(async () => ({
  default: (await import('./QuickSettings.tsx')).QuickSettings,
}));

export function useOpenQuickSetting({
  openRightSideBar,
  closeRightSideBar,
  tabController,
}: {
  openRightSideBar: (sidebar: { content: ReactNode }) => void;
  closeRightSideBar: () => void;
  tabController: TabController;
}) {
  // Suspense has no fallback, so the sidebar's content is blank while the code loads.
  const content = (
    <Suspense>
      <QuickSettings tabController={tabController} onClose={closeRightSideBar} />
    </Suspense>
  );
  return {
    openQuickSetting: () => openRightSideBar({ content }),
    closeQuickSetting: closeRightSideBar,
  };
}

/** Opens the settings tab, unless this client can't show the requested page. */
export function useOpenSettingWithErrorMessage() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const invalidMenuIds = useInvalidSettingMenuIds();
  const openSettingWithErrorMessage = useCallback<OpenSetting>(
    (page) => {
      // A call without a page or without a menuId skips the check and opens the tab.
      if (page?.menuId && invalidMenuIds.includes(page.menuId)) {
        void message.error(t('setting.openSetting.notSupport'));
      } else openSettingTab(page);
    },
    [invalidMenuIds, message, t],
  );
  return { openSettingWithErrorMessage };
}
