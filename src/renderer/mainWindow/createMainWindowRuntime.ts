import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { observable } from 'corvane-utils';
import type { HomePageParams } from '#common/pageParams/index.ts';
import {
  type AccountDirectory,
  type CoreSDK,
  getGlobalLocalStateApi,
  type SignedInAccount,
} from '#web/hooks/index.ts';
import { preloadFirstList } from '#web/modules/mail/index.ts';
import {
  createPopupWindowController,
  createWindowToasts,
  reopenUnsavedWork,
} from '#web/modules/shell/index.ts';
import { createShortcutContext } from '#web/service/keyboardShortcuts/index.ts';
import type { TabHistory } from '#web/service/tabs/index.ts';
import { isReadyAccount } from './accounts/accountRules.ts';
import { cacheMultiAccountDecision } from './accounts/cacheMultiAccountDecision.ts';
import { createAccountActionGuard } from './accounts/createAccountActions.ts';
import { createDesktopAccountDirectory } from './accounts/createDesktopAccountDirectory.ts';
import { createMainWindowTabs } from './createMainWindowTabs.ts';
import { createLockedDrafts } from './drafts/createLockedDrafts.ts';
import { createPstMailboxes } from './pst/createPstMailboxes.ts';
import { bridgeStartupDeps } from './sdk/bridgeStartupDeps.ts';
import { createAccountSdkController } from './sdk/createAccountSdkController.ts';
import { createInitAccount } from './sdk/createInitAccount.ts';
import { createMonitorIdentityLink } from './sdk/createMonitorIdentityLink.ts';
import { createPrimaryAccountLink } from './sdk/createPrimaryAccountLink.ts';
import { forwardMainProcessEvents } from './sdk/forwardMainProcessEvents.ts';
import { refreshOnReturn } from './sdk/refreshOnReturn.ts';
import { withRefreshLoop } from './sdk/withRefreshLoop.ts';
import { hasUnsavedDrafts } from './userAgent/DesktopUserAgentProvider.tsx';
import { hasOpenEditors } from './userAgent/quitTasks.ts';
import { describeUnfinishedWork, takeInterruptedWork } from './userAgent/unfinishedWork.ts';

export type MainWindowRuntime = ReturnType<typeof createMainWindowRuntime>;

/** Everything in the main window that lives outside React: accounts, their SDKs and the tabs. */
export function createMainWindowRuntime(params: HomePageParams, history: TabHistory) {
  const initAccount = createInitAccount(bridgeStartupDeps);
  const accountSdkController = createAccountSdkController(async (accountId) =>
    (await initAccount(accountId)).applyOnOk((account) =>
      withRefreshLoop(accountId, account, params.features.rendererRefreshScope),
    ),
  );
  const interruptedWork = takeInterruptedWork();
  const hasUnsavedWork = () =>
    tabs.hasUnsavedWork() ||
    hasUnsavedDrafts() ||
    hasOpenEditors() ||
    describeUnfinishedWork() !== '';
  const desktopAccountDirectory = createDesktopAccountDirectory(hasUnsavedWork);
  const getSnapshot = desktopAccountDirectory.snapshot.getValue;
  const localState = getGlobalLocalStateApi();
  const primaryAccount = createPrimaryAccountLink(accountSdkController, localState);
  const bindMonitorIdentity = createMonitorIdentityLink(accountSdkController);
  const tabs = createMainWindowTabs({
    history,
    getPrimaryAccountId: () => getSnapshot().primaryAccountId,
    getRunningSdk: accountSdkController.getRunningSdk,
  });
  /** Like the tabs, popup windows outlive a change of the primary account. */
  const popupWindowApi = createPopupWindowController();
  const accountList = observable<EitherResult<readonly SignedInAccount[]> | undefined>(undefined);
  /** Accounts that stopped being ready while there was unsaved work, which needs their SDK. */
  const retainedAccountIds = new Set<string>();
  const reopenedAccountIds = new Set<string>();
  const lockedDrafts = createLockedDrafts(
    (accountId) => accountSdkController.getRunningSdk(accountId) !== undefined,
  );
  let isDisposed = false;

  function releaseUnusableAccounts() {
    const { accounts = [], primaryAccountId } = getSnapshot();
    const isInUse = (accountId: string) => accountId === primaryAccountId || hasUnsavedWork();
    for (const accountId of accountSdkController.getAccountIds()) {
      const account = accounts.find((listed) => listed.accountId === accountId);
      if (account && isReadyAccount(account)) retainedAccountIds.delete(accountId);
      else if (account && (retainedAccountIds.has(accountId) || isInUse(accountId))) {
        retainedAccountIds.add(accountId);
      } else accountSdkController.release(accountId);
    }
  }

  async function reopenOnce(accountId: string) {
    if (reopenedAccountIds.has(accountId)) return;
    reopenedAccountIds.add(accountId);
    const instance = await accountSdkController.requireInstance(accountId);
    if (instance.isOk()) await reopenUnsavedWork(instance.value.sdk);
    else reopenedAccountIds.delete(accountId);
  }

  async function onDirectoryChange() {
    const { accounts, primaryAccountId, error } = getSnapshot();
    const readyAccounts = accounts?.filter(isReadyAccount) ?? [];
    // After a failed read, the last good list goes on.
    accountList.setValue(error && !accounts ? err(error) : ok(readyAccounts));
    if (!accounts) return;

    const accountIds = accounts.map(({ accountId }) => accountId);
    releaseUnusableAccounts();
    lockedDrafts.follow(
      accounts.filter(
        (account) => !isReadyAccount(account) && account.accountId !== primaryAccountId,
      ),
    );
    tabs.followAccounts(accountIds, primaryAccountId);
    popupWindowApi.keepAccounts(accountIds);
    void bindMonitorIdentity(primaryAccountId);
    const bindPrimaryAccount = async () => {
      await primaryAccount.bind(primaryAccountId);
      const primary = primaryAccount.state.getValue();
      if (primary.status === 'ready' && !tabs.controller.getValue())
        await preloadFirstList(primary.sdk);
    };
    // Restoring a tab may need the SDK of any account.
    await Promise.all([
      bindPrimaryAccount(),
      ...readyAccounts.map(({ accountId }) => accountSdkController.requireInstance(accountId)),
      tabs.mailViewLoaded,
    ]);

    const primary = primaryAccount.state.getValue();
    if (primary.status !== 'ready' || isDisposed) return;
    tabs.restore(primary.sdk);
    for (const { accountId } of readyAccounts) void reopenOnce(accountId);
    await cacheMultiAccountDecision(primary.sdk, accounts.length > 1);
  }

  const accounts: AccountDirectory = {
    accountList,
    getAccountCoreSdk: async (accountId) =>
      (await accountSdkController.requireInstance(accountId)).applyOnOk(({ sdk }) => sdk),
  };
  const stopFollowing = desktopAccountDirectory.snapshot.subscribe(() => void onDirectoryChange());
  const pstMailboxes = createPstMailboxes();
  const stopForwarding = forwardMainProcessEvents(accountSdkController);
  const stopRefreshing = refreshOnReturn();

  return {
    params,
    localState,
    desktopAccountDirectory,
    accountSdkController,
    accounts,
    primaryAccount: primaryAccount.state,
    tabs,
    popupWindowApi,
    pstMailboxes,
    lockedDrafts,
    /** Texts about what the last end of the application has interrupted, until they are shown. */
    interruptedWork,
    windowToasts: createWindowToasts(),
    shortcutContext: createShortcutContext(),
    runAccountAction: createAccountActionGuard(),

    /** For callers that need an account without naming one. */
    async getPrimaryAccountCoreSdk(): Promise<EitherResult<CoreSDK>> {
      const { error, primaryAccountId } = getSnapshot();
      if (error) return err(error);
      if (primaryAccountId) return accounts.getAccountCoreSdk(primaryAccountId);
      return err({
        code: GlobalErrCode.ACCOUNT_NOT_FOUND,
        reason: 'No ready primary account is available in this renderer',
      });
    },

    dispose(): void {
      isDisposed = true;
      stopFollowing();
      stopForwarding();
      stopRefreshing();
      desktopAccountDirectory.dispose();
      tabs.dispose();
      popupWindowApi.closeAll();
      pstMailboxes.dispose();
      accountSdkController.getAccountIds().forEach(accountSdkController.release);
    },
  };
}
