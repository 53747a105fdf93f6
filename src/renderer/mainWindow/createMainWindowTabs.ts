import { observable, type ReadonlyObservable } from 'corvane-utils';
import type { CoreSDK } from '#web/hooks/host/index.ts';
import { popupTabs } from '#web/modules/compose/index.ts';
import { openMailTab } from '#web/modules/mail/index.ts';
import {
  getTabDefinition,
  getTabPinnedStatusApi,
  initTabControllerV2,
  type TabPinnedStatusApi,
  transformTabStatus,
} from '#web/modules/shell/index.ts';
import {
  AccountNotRunningError,
  createTabResolutionContext,
  persistTabSnapshots,
  readTabSnapshot,
  type TabController,
  type TabHistory,
  toTabLocation,
} from '#web/service/tabs/index.ts';

const pinnedStatusKey = 'webmail-pinned-tabs';
const snapshotKeyPrefix = 'webmail-tabs:';
const getSnapshotKey = (accountId: string) => snapshotKeyPrefix + accountId.toLowerCase();

/** Holds one snapshot. Its key names the default account, which tabs without an account belong to. */
const snapshotStorage = {
  getItem: (key: string) => localStorage.getItem(key),
  setItem(key: string, snapshot: string) {
    localStorage.setItem(key, snapshot);
    for (const other of Object.keys(localStorage)) {
      if (other.startsWith(snapshotKeyPrefix) && other !== key) localStorage.removeItem(other);
    }
  },
};

function getAccountId(fields: object): string | undefined {
  return 'accountId' in fields && typeof fields.accountId === 'string'
    ? fields.accountId
    : undefined;
}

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
  /** The account of every tab that names none. */
  let defaultAccountId: string | undefined;
  let knownAccountIds: readonly string[] = [];

  function getCoreSdk(accountId = getPrimaryAccountId()): CoreSDK {
    const sdk = accountId && getRunningSdk(accountId);
    if (sdk) return sdk;
    if (accountId && knownAccountIds.includes(accountId)) {
      throw new AccountNotRunningError(`The account ${accountId} isn't running.`);
    }
    throw new Error(`There is no account ${accountId}.`);
  }

  /**
   * Closes the tabs of accounts that are gone. A module's own tab stays, but returns to its first
   * page if it shows such an account, or the default one and that is another now.
   */
  function adaptTabs(tabs: TabController, primaryAccountId: string | undefined): void {
    const hasNewDefault = primaryAccountId !== undefined && primaryAccountId !== defaultAccountId;
    defaultAccountId = primaryAccountId ?? defaultAccountId;
    const isGone = (accountId: string) => !knownAccountIds.includes(accountId);

    for (const { key, moduleType, props, state } of tabs.tabInfos) {
      const owner = getAccountId(props);
      const shown = getAccountId(state);
      if (owner !== undefined) {
        if (isGone(owner)) tabs.remove(key, { force: true });
      } else if (shown === undefined ? hasNewDefault : isGone(shown)) {
        const { deserializeState } = getTabDefinition(moduleType).config.config;
        tabs.replaceState(key, deserializeState?.(toTabLocation('')) ?? {});
      }
    }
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

  // Loads while the account starts. A failure is reported by the view's own load.
  const mailViewLoaded = getTabDefinition('mail')
    .preload()
    .catch(() => undefined);

  return {
    controller: controller as ReadonlyObservable<TabController | undefined>,
    pinnedStatusApi: pinnedStatusApi as ReadonlyObservable<TabPinnedStatusApi | undefined>,
    /** Rendered before that, the mail tab would show its loading state first, and take longer. */
    mailViewLoaded,

    /** Restores the stored tabs of all running accounts. Later calls do so for those started since. */
    restore(primarySdk: CoreSDK): void {
      const present = controller.getValue();
      if (present) {
        present.restoreWaitingTabs();
        return;
      }
      const { accountId } = primarySdk;
      // The last default account may not be usable at the moment.
      const storedId = [accountId, ...knownAccountIds].find(
        (id) => snapshotStorage.getItem(getSnapshotKey(id)) !== null,
      );
      defaultAccountId = storedId ?? accountId;
      const snapshot = readTabSnapshot(snapshotStorage, getSnapshotKey(defaultAccountId));
      const started = initTabControllerV2({
        history,
        snapshot,
        context: createTabResolutionContext(getCoreSdk),
        beforeInit: openMailTab,
      });
      const openWork = {
        snapshot() {
          const { version, tabInfos } = started.snapshot();
          return { version, tabInfos: [...tabInfos, ...popupTabs.getSnapshots()] };
        },
        subscribeToChanges(listener: () => void) {
          const unsubscribers = [
            started.subscribeToChanges(listener),
            popupTabs.subscribe(listener),
          ];
          return () => unsubscribers.forEach((unsubscribe) => void unsubscribe());
        },
      };
      stopPersisting = persistTabSnapshots(openWork, snapshotStorage, () => {
        const primaryAccountId = getPrimaryAccountId();
        return primaryAccountId && getSnapshotKey(primaryAccountId);
      });
      adaptTabs(started, accountId);
      controller.setValue(started);
      void startPinning(primarySdk);
    },

    hasUnsavedWork: () => controller.getValue()?.canRemoveAllTabsImmediately() === false,
    findUnsavedTabs: () => controller.getValue()?.findUnsavedTabs() ?? [],

    followAccounts(accountIds: readonly string[], primaryAccountId: string | undefined): void {
      knownAccountIds = accountIds;
      const tabs = controller.getValue();
      if (tabs) adaptTabs(tabs, primaryAccountId);
    },

    dispose(): void {
      stopPersisting?.();
      controller.getValue()?.dispose();
    },
  };
}
