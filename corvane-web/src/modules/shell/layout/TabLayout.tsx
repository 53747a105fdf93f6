import { type ReactNode, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { createGlobalStyle, styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useShortcutsController } from '#web/service/keyboardShortcuts/index.ts';
import { type TabController, useTabs } from '#web/service/tabs/index.ts';
import { baseModuleMap, openPinnedTab, useAvailableModuleMap } from '../tabs/moduleMap.ts';
import { StackedViewSystem } from '../tabs/StackedViewSystem.tsx';
import { TabNavs } from '../tabs/TabNavs.tsx';
import { TabPane } from '../tabs/TabPane.tsx';
import type { TabsViewProps } from '../tabs/TabsView.tsx';
import type { TabPinnedStatusApi } from '../tabs/tabPinnedStatus.ts';
import { useTabBarState } from '../tabs/useTabBarState.ts';
import { useTabPinnedOperation } from '../tabs/useTabPinning.ts';
import { getTabDefinition } from '../tabs/webmailTabs.ts';
import { AutoUpdateDocumentTitle } from './AutoUpdateDocumentTitle.ts';
import { barsHeightVariable, sidebarWidthVariable } from './reservedSpace.ts';
import { WindowFrame } from './WindowFrame.ts';

const Body = styled.div<{ $isVertical: boolean }>`
  display: flex;
  flex: 1;
  flex-direction: ${({ $isVertical }) => ($isVertical ? 'row-reverse' : 'column')};
  min-height: 0;
`;

/** The bars of minimised windows stand on a strip below it. */
const Workspace = styled.div`
  display: flex;
  flex: 1;
  min-width: 0;
  min-height: 0;
  padding-bottom: var(${barsHeightVariable}, 0px);
  background: ${({ theme }) => theme.colorBackgroundLayout};

  > * {
    box-shadow: 0 1px ${({ theme }) => theme.colorLineLight};
  }
`;

const Content = styled.main`
  position: relative;
  flex: 1;
  min-width: 0;
  isolation: isolate;
  background: ${({ theme }) => theme.colorBackgroundDefault};
`;

const sidebarWidth = 280;

/** Popup windows move aside. */
const RoomForSidebar = createGlobalStyle`
  :root {
    ${sidebarWidthVariable}: ${sidebarWidth}px;
  }
`;

const Sidebar = styled.aside`
  flex: none;
  box-sizing: border-box;
  width: ${sidebarWidth}px;
  border-left: 1px solid ${({ theme }) => theme.colorLineLight};
  background: ${({ theme }) => theme.colorBackgroundDefault};
`;

export type TabLayoutProps = Pick<TabsViewProps, 'getDraggable'> & {
  tabController: TabController;
  tabPinnedStatusApi: TabPinnedStatusApi | undefined;
  header: ReactNode;
  /** Between the header and the tabs. */
  banner?: ReactNode;
  sidebarHolder?: ReactNode;
};

/** The frame of the main window: header, tab bar, the tabs' views and the right sidebar. */
export function TabLayout({ header, banner, sidebarHolder, ...tabs }: TabLayoutProps) {
  const { moduleLayoutMode } = useFeatureSet();
  return (
    <WindowFrame>
      <AutoUpdateDocumentTitle />
      {header}
      {banner}
      <Body $isVertical={moduleLayoutMode === 'v2-vertical-tabs'}>
        <TabBar {...tabs} />
        <Workspace>
          <Content>
            <TabViews tabController={tabs.tabController} />
          </Content>
          {sidebarHolder && (
            <Sidebar>
              <RoomForSidebar />
              {sidebarHolder}
            </Sidebar>
          )}
        </Workspace>
      </Body>
    </WindowFrame>
  );
}

function TabBar({
  tabController,
  tabPinnedStatusApi,
  getDraggable,
}: Omit<TabLayoutProps, 'header'>) {
  const tabs = useTabBarState(tabController);
  const modules = useAvailableModuleMap(baseModuleMap);
  const isTabExist = useCallback(
    ({ moduleType }: { moduleType: string }) =>
      tabController.tabInfos.some((tab) => tab.moduleType === moduleType),
    [tabController],
  );
  const { pinTab, unpinTab, pinnedStatus } = useTabPinnedOperation({
    isTabExist,
    openTab: openPinnedTab,
    tabPinnedStatusApi,
  });

  /** Each opens once, even if the user closes it before the other modules are known. */
  const openedModules = useRef(new Set<string>());
  useEffect(() => {
    for (const [moduleType, pinned] of Object.entries(
      tabPinnedStatusApi?.getPinnedStatus() ?? {},
    )) {
      if (!pinned || !(moduleType in modules) || openedModules.current.has(moduleType)) continue;
      openedModules.current.add(moduleType);
      openPinnedTab(moduleType);
    }
  }, [tabPinnedStatusApi, modules]);

  const isPinned = useCallback((moduleType: string) => pinnedStatus?.[moduleType], [pinnedStatus]);
  const onPinnedStatusChange = useCallback(
    (moduleType: string, pinned: boolean) => (pinned ? pinTab : unpinTab)(moduleType),
    [pinTab, unpinTab],
  );
  return (
    <TabNavs
      {...tabs}
      getDraggable={getDraggable}
      isPinned={isPinned}
      onPinnedStatusChange={onPinnedStatusChange}
    />
  );
}

function TabViews({ tabController }: { tabController: TabController }) {
  const { tabInfos, focusedTabKey } = useTabs(tabController);
  useMailTabContext(tabController);

  const views = tabInfos.map(({ key, moduleType, props, state }) => ({
    key,
    content: (
      <TabPane
        controller={tabController}
        definition={getTabDefinition(moduleType)}
        tabKey={key}
        tabProps={props}
        tabState={state}
        isFocused={key === focusedTabKey}
      />
    ),
  }));
  return <StackedViewSystem focusedViewKey={focusedTabKey} views={views} />;
}

/** In these tabs, the keys for mail work. The tab of a mail that is still being sent is one, too. */
const mailTabTypes = ['mail', 'mail-detail', 'compose'];

/** Follows the tabs without waiting for a render: the next key may come before it. */
function useMailTabContext(tabController: TabController): void {
  const { context } = useShortcutsController();
  useLayoutEffect(() => {
    function update() {
      const { tabInfos, focusedTabKey } = tabController;
      const type = tabInfos.find(({ key }) => key === focusedTabKey)?.moduleType ?? '';
      context.updateContext('mailTabFocus', mailTabTypes.includes(type));
    }
    update();
    const unsubscribe = tabController.subscribeToChanges(update);
    return () => {
      unsubscribe();
      context.updateContext('mailTabFocus', false);
    };
  }, [context, tabController]);
}
