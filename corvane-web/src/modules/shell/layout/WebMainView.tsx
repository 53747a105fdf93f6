import { CrossAccountAppContextProvider } from '#web/hooks/index.ts';
import { useAppContextApi } from '../appInterface/useAppContextApi.ts';
import type { VerticalTabsConfig } from '../header/entrances/useVersionSwitchEntrance.tsx';
import { useOpenSettingWithErrorMessage } from '../header/quickSettings/useOpenQuickSetting.tsx';
import { WebHeader } from '../header/WebHeader.tsx';
import { useMailArriveDesktopNotification } from '../notices/useMailArriveDesktopNotification.ts';
import { TabLayout, type TabLayoutProps } from './TabLayout.tsx';
import { useMainViewParts } from './useMainViewParts.tsx';

type WebMainViewProps = Pick<TabLayoutProps, 'tabController' | 'tabPinnedStatusApi'> & {
  verticalTabsConfig?: VerticalTabsConfig;
};

/** The main view of the client when it runs in a browser. */
export function WebMainView(props: WebMainViewProps) {
  const { getAppApi, modalNodes } = useAppContextApi(useOpenSettingWithErrorMessage());
  return (
    <CrossAccountAppContextProvider getApi={getAppApi}>
      <WebLayout {...props} />
      {modalNodes}
    </CrossAccountAppContextProvider>
  );
}

function WebLayout({ tabController, tabPinnedStatusApi, verticalTabsConfig }: WebMainViewProps) {
  const { layout, settingsEntrance, overlays } = useMainViewParts(tabController);
  useMailArriveDesktopNotification();
  return (
    <>
      <TabLayout
        {...layout}
        tabPinnedStatusApi={tabPinnedStatusApi}
        header={<WebHeader {...settingsEntrance} verticalTabsConfig={verticalTabsConfig} />}
      />
      {overlays}
    </>
  );
}
