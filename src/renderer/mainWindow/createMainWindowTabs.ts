import { observable, type ReadonlyObservable } from 'corvane-utils';
import type { CoreSDK } from '#web/hooks/host/index.ts';
import { openMailTab } from '#web/modules/mail/index.ts';
import {
  getTabDefinition,
  getTabPinnedStatusApi,
  initTabControllerV2,
  type TabPinnedStatusApi,
  transformTabStatus,
} from '#web/modules/shell/index.ts';
import {
  persistTabSnapshots,
  readTabSnapshot,
  type TabController,
  type TabHistory,
} from '#web/service/tabs/index.ts';

const pinnedStatusKey = 'webmail-pinned-tabs';
const getSnapshotKey = (accountId: string) => `webmail-tabs:${accountId.toLowerCase()}`;

/** The page's tabs. They start with the first usable account and outlive every account change. */
export function createMainWindowTabs({
  history,
  getPrimaryAccountId,
  getRunningSdk,
}: {
  history: TabHistory;
  getPrimaryAccountId: () => string | undefined;
  getRunningSdk: (accountId: string) => CoreSDK | undefined;
}) {
  const controller = observable<TabController | undefined>(undefined);
  const pinnedStatusApi = observable<TabPinnedStatusApi | undefined>(undefined);
  let stopPersisting: (() => void) | undefined;

  function getCoreSdk(accountId = getPrimaryAccountId()): CoreSDK {
    const sdk = accountId && getRunningSdk(accountId);
    if (!sdk) throw new Error(`The account ${accountId} isn't running.`);
    return sdk;
  }

  async function startPinning({ settingsSDK }: CoreSDK) {
    const stored = localStorage.getItem(pinnedStatusKey);
    const api = await getTabPinnedStatusApi({
      settingSDK: settingsSDK,
      initialTabStatus: stored ? transformTabStatus.parse(stored) : undefined,
    });
    api?.onPinnedStatusChange(() =>
      localStorage.setItem(pinnedStatusKey, transformTabStatus.stringify(api.getTabStatus())),
    );
    pinnedStatusApi.setValue(api);
  }

  // The mail view's chunk loads while the account starts; its own load reports a failure.
  getTabDefinition('mail')
    .preload()
    .catch(() => undefined);

  return {
    controller: controller as ReadonlyObservable<TabController | undefined>,
    pinnedStatusApi: pinnedStatusApi as ReadonlyObservable<TabPinnedStatusApi | undefined>,

    /** Restores the tabs that were stored for the primary account. Only the first call counts. */
    start(primarySdk: CoreSDK): void {
      if (controller.getValue()) return;
      const started = initTabControllerV2({
        history,
        snapshot: readTabSnapshot(localStorage, getSnapshotKey(primarySdk.accountId)),
        context: { getCoreSdk },
        beforeInit: openMailTab,
      });
      stopPersisting = persistTabSnapshots(started, localStorage, () => {
        const accountId = getPrimaryAccountId();
        return accountId && getSnapshotKey(accountId);
      });
      controller.setValue(started);
      void startPinning(primarySdk);
    },

    hasUnsavedWork: () => controller.getValue()?.canRemoveAllTabsImmediately() === false,

    /** Closes the tabs of every account that isn't listed. */
    keepAccounts(accountIds: readonly string[]): void {
      const tabs = controller.getValue();
      for (const { key, props } of tabs?.tabInfos ?? []) {
        const accountId = 'accountId' in props && props.accountId;
        const isOrphan = typeof accountId === 'string' && !accountIds.includes(accountId);
        if (isOrphan) tabs?.remove(key, { force: true });
      }
    },

    dispose(): void {
      stopPersisting?.();
      controller.getValue()?.dispose();
    },
  };
}
