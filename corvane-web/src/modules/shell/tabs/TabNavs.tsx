import { memo } from 'react';
import { styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { baseModuleMap, useAvailableModuleMap } from './moduleMap.ts';
import { TabMenu, type TabMenuPinning } from './TabMenu.tsx';
import { TabsView, type TabsViewProps } from './TabsView.tsx';
import { getTabDefinition } from './webmailTabs.ts';

const Bar = styled.nav<{ $hasBorder: boolean }>`
  display: flex;
  flex: none;
  align-items: center;
  height: 40px;
  padding: 0 8px;
  border-bottom: ${({ $hasBorder, theme }) => $hasBorder && `1px solid ${theme.colorLineLight}`};
`;

const SideColumn = styled.nav`
  display: flex;
  flex: none;
  flex-direction: column;
  gap: 4px;
  box-sizing: border-box;
  width: max-content;
  height: 100%;
  padding: 8px 0;
  border-left: 1px solid ${({ theme }) => theme.colorLineLight};
  background: ${({ theme }) => theme.colorBackgroundLayoutVerticalTabs};

  > button {
    margin-left: 12px;
  }
`;

/** The tab bar: the module menu and the tabs, unless the host lays them out itself. */
export const TabNavs = memo(function TabNavs({
  isPinned,
  onPinnedStatusChange,
  ...tabs
}: TabsViewProps & TabMenuPinning) {
  const { t } = useTranslation();
  const { moduleLayoutMode, tabNavsRender } = useFeatureSet();
  const modules = useAvailableModuleMap(baseModuleMap);

  const tabsView = <TabsView {...tabs} />;
  if (tabNavsRender) return tabNavsRender({ tabsView });

  const navigationEntries = Object.entries(modules).map(([moduleType, { openTab }]) => {
    const { titleKey, Icon } = getTabDefinition(moduleType);
    return { moduleType, label: t(titleKey), icon: Icon, onNavigate: () => openTab().focus() };
  });
  const content = (
    <>
      <TabMenu
        navigationEntries={navigationEntries}
        isPinned={isPinned}
        onPinnedStatusChange={onPinnedStatusChange}
      />
      {tabsView}
    </>
  );
  return moduleLayoutMode === 'v2-vertical-tabs' ? (
    <SideColumn aria-label={t('shell.tabs')}>{content}</SideColumn>
  ) : (
    <Bar aria-label={t('shell.tabs')} $hasBorder={moduleLayoutMode === 'v1'}>
      {content}
    </Bar>
  );
});
