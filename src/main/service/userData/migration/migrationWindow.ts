/*
 * Opens a small window of fixed size that shows the state of a running move and reports when the
 * user wants to leave. The caller pushes states through showState, which keeps the latest one and
 * sends it to the page, though not more often than the eye can use. The page can also ask for the
 * kept state through getState, so it has something to show before the first message arrives.
 */
import { BridgeFragment, BridgeModule } from 'desktop-bridge';
import { BridgeChannel } from '#common/bridge/index.ts';
import type {
  UserDataMigrationContract,
  UserDataMigrationState,
} from '#common/bridge/userDataMigration.ts';
import type { DesktopHost, HostWindow } from '../../../host/index.ts';
import { openInBrowser } from '../../../jsapi/shellFragment.ts';
import type { AppLanguage } from '../../../preference/appLanguage.ts';
import { type ResourceSource, registerCorvaneDesktopResProtocol } from '../../../protocol/index.ts';
import { getAppName } from '../../../utils/translation.ts';
import { createSecureWindowFactory } from '../../../window/createSecureWindow.ts';
import { createCurrentWindowFragment } from '../../../window/currentWindowFragment.ts';
import { getPageUrl, setAppViewParams } from '../../../window/pageUrl.ts';
import { promptReload } from '../../../window/recoverFromCrashes.ts';

/** Nobody sees more pictures in a second, and each costs a message to the page. */
const shortestPause = 1000 / 30;

/** Shows a user how far a move has come, and lets them leave it. */
export async function openMigrationWindow({
  host,
  resources,
  appLanguage: { t, getPageParams },
  onLeave,
}: {
  host: DesktopHost;
  resources: ResourceSource;
  appLanguage: AppLanguage;
  onLeave: () => void;
}): Promise<{ window: HostWindow; showState: (state: UserDataMigrationState) => void }> {
  // Shared by getState and showState; until the first call of showState the page is told that the
  // move is being prepared.
  let state: UserDataMigrationState = { step: 'preparing' };
  let shownAt = 0;
  const fragment = new BridgeFragment<UserDataMigrationContract>('userDataMigration', {
    getState: () => state,
    leave: onLeave,
  });
  const bridge = new BridgeModule(BridgeChannel);
  bridge.registerFragment(fragment);
  registerCorvaneDesktopResProtocol(host.session(), resources);

  const createWindow = createSecureWindowFactory(
    host,
    bridge,
    createCurrentWindowFragment({
      // These three events need no work in this window, so their handlers do nothing.
      onUnsavedDrafts: () => undefined,
      onUnfinishedWork: () => undefined,
      onReadyToQuit: () => undefined,
    }),
    (url) => void openInBrowser(host, url),
    (crashed) => promptReload(host.dialogs, crashed, t),
  );
  const window = await createWindow(
    {
      width: 440,
      height: 220,
      title: t('desktop.dataDirectory.move', { name: getAppName(t) }),
      fullscreenable: false,
      maximizable: false,
      resizable: false,
    },
    { bridge: true },
  );
  // Both listeners are attached before the page is loaded, so that an event during loading is not
  // missed.
  window.on('readyToShow', () => void window.show());
  window.on('close', () => {
    // Closing the window counts as leaving, just like the page's own leave call. onLeave may
    // therefore run more than once and has to bear that.
    onLeave();
    return false;
  });
  await window.center();
  const url = getPageUrl('userDataMigrationWindow');
  await window.loadUrl(setAppViewParams({ url, params: getPageParams() }).href);
  return {
    window,
    showState(next) {
      // A new step is sent at once; within a step at least 33.3 milliseconds must have passed. Of
      // three states of one step at 100, 120 and 140 milliseconds, the second is dropped if the
      // first was sent.
      const isNews = next.step !== state.step || performance.now() - shownAt > shortestPause;
      // Stored before the early return, so getState also knows a state that was not sent.
      state = next;
      if (!isNews) return;
      shownAt = performance.now();
      fragment.send('stateChanged', next);
    },
  };
}
