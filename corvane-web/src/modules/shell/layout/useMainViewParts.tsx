import { useCoreSDK } from '#web/hooks/index.ts';
import { Contributions } from '#web/service/contributions/index.ts';
import type { TabController } from '#web/service/tabs/index.ts';
import { useOpenQuickSetting } from '../header/quickSettings/useOpenQuickSetting.tsx';
import type { SettingsEntranceProps } from '../header/SettingsEntrance.tsx';
import { NoticeBanner } from '../notices/banner/NoticeBanner.tsx';
import { GlobalNoticeModal } from '../notices/modals/GlobalNoticeModal.tsx';
import { useNewFeatureSetup } from '../notices/newFeatures/useNewFeatureSetup.tsx';
import { useReopenedWorkNotice } from '../notices/useReopenedWorkNotice.tsx';
import { useTabDragOut } from '../popups/useTabDragOut.ts';
import { useRightSidebar } from './useRightSidebar.tsx';

/** What both main views put around the tabs: props for `TabLayout` and the header, and overlays. */
export function useMainViewParts(tabController: TabController) {
  const { open, close, sidebarHolder } = useRightSidebar();
  const { openQuickSetting } = useOpenQuickSetting({
    openRightSideBar: open,
    closeRightSideBar: close,
    tabController,
  });
  const { showSidebar, showRedDot, nodes } = useNewFeatureSetup(useCoreSDK().deps);
  const getDraggable = useTabDragOut(tabController);
  useReopenedWorkNotice(tabController);

  const settingsEntrance: SettingsEntranceProps = {
    onOpenQuickSetting: openQuickSetting,
    onShowNewFeature: showSidebar && (() => showSidebar(true)),
    newFeatureMenuRedDot: showRedDot,
  };
  return {
    settingsEntrance,
    layout: { tabController, sidebarHolder, getDraggable, banner: <NoticeBanner /> },
    overlays: (
      <>
        {nodes}
        <GlobalNoticeModal />
        <Contributions hidesFailures place="window.overlay" props={{}} />
      </>
    ),
  };
}
