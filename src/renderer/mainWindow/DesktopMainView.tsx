import { useObservable } from 'corvane-component';
import { useEffect } from 'react';
import { useAccountAppApi, useApp, useUserAgent } from '#web/hooks/index.ts';
import { PrefetchCompose } from '#web/modules/compose/index.ts';
import {
  TabLayout,
  type UpdaterApi,
  useMainViewParts,
  useShownAccountId,
  useUpdaterStatus,
} from '#web/modules/shell/index.ts';
import { useCommand } from '#web/service/keyboardShortcuts/index.ts';
import type { TabController } from '#web/service/tabs/index.ts';
import { norvo } from '../norvo.ts';
import type { MainWindowRuntime } from './createMainWindowRuntime.ts';
import { useOfflineCacheDebugShortcut } from './offlineCacheDebug/useOfflineCacheDebugShortcut.ts';
import { DesktopHeader } from './titleBar/DesktopHeader.tsx';
import { useNetworkIndicatorState } from './titleBar/useNetworkIndicatorState.ts';
import { useArchiveNotices } from './useArchiveNotices.tsx';
import { useCalendarNotifications } from './useCalendarNotifications.ts';
import { useHostEvents } from './useHostEvents.ts';

const updaterApi: UpdaterApi = {
  getCurrentState: () => norvo.updater.getCurrentState(),
  on: (eventName, listener) => norvo.updater.on(eventName, listener),
  openUpdateWindow: () => norvo.updater.openUpdateWindow(),
};

type MainViewProps = { runtime: MainWindowRuntime; tabController: TabController };

/** What the main window shows once an account is usable. */
export function DesktopMainView({ runtime, tabController }: MainViewProps) {
  const app = useApp();
  const shownAccountId = useShownAccountId(tabController);
  const { mail } = useAccountAppApi(shownAccountId) ?? app;
  const { layout, settingsEntrance, overlays } = useMainViewParts(tabController);
  const tabPinnedStatusApi = useObservable(runtime.tabs.pinnedStatusApi);
  const updater = useUpdaterStatus(runtime.params.updaterEnabled ? updaterApi : undefined);
  const networkIndicatorState = useNetworkIndicatorState();
  const { message } = useUserAgent();
  useEffect(() => {
    for (const text of runtime.interruptedWork.splice(0)) void message.warning(text);
  }, [runtime, message]);
  useHostEvents();
  useCalendarNotifications();
  useArchiveNotices();
  useOfflineCacheDebugShortcut();
  useCommand('StartCompose', () => mail.startCompose?.({}));

  return (
    <>
      <TabLayout
        {...layout}
        tabPinnedStatusApi={tabPinnedStatusApi}
        header={
          <DesktopHeader
            {...settingsEntrance}
            shownAccountId={shownAccountId}
            networkIndicatorState={networkIndicatorState}
            updater={updater}
          />
        }
      />
      {overlays}
      <PrefetchCompose />
    </>
  );
}
