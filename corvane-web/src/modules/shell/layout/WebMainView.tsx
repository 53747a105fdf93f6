import { CrossAccountAppContextProvider } from '#web/hooks/index.ts';
import { openSettingTab } from '#web/modules/settings/index.ts';
import { useAppContextApi } from '../appInterface/useAppContextApi.ts';
import { FunctionalArea } from '../header/FunctionalArea.tsx';
import { HeaderContainer, HeaderParts } from '../header/HeaderParts.tsx';
import { LogoArea } from '../header/LogoArea.tsx';
import { TabLayout, type TabLayoutProps } from './TabLayout.tsx';
import { useRightSidebar } from './useRightSidebar.ts';

/** The main view of the client when it runs in a browser. */
export function WebMainView(tabs: Pick<TabLayoutProps, 'tabController' | 'tabPinnedStatusApi'>) {
  const { sidebarHolder } = useRightSidebar();
  const { getAppApi } = useAppContextApi({ openSettingWithErrorMessage: openSettingTab });
  const entrances = (
    <FunctionalArea functionalItems={[]} onOpenQuickSetting={() => openSettingTab()} />
  );
  return (
    <CrossAccountAppContextProvider getApi={getAppApi}>
      <TabLayout
        {...tabs}
        sidebarHolder={sidebarHolder}
        header={
          <HeaderContainer>
            <HeaderParts main={<LogoArea />} extra={entrances} />
          </HeaderContainer>
        }
      />
    </CrossAccountAppContextProvider>
  );
}
