/*
 * Wraps an initialised account so that its mail refresh starts once usable start-up data exists,
 * either at once or after a later refreshStartupData call. The refresh loop and the reachability
 * events of the main process both write one observable, isSyncFailed, and its return to false
 * retries the loads that failed. Disposing ends the loop and the watching before the account
 * itself is disposed of.
 */
import { retryFailedLoads } from 'corvane-core-sdk';
import { observable, type ReadonlyObservable } from 'corvane-utils';
import { isIGlobalConfig, type RuntimeStartupData } from '#common/bridge/globalData.ts';
import type { HomePageParams } from '#common/pageParams/index.ts';
import { initMailRefresh } from '#web/service/mailRefresh/index.ts';
import { traceMonitor } from '#web/service/tracking/index.ts';
import { norvo } from '../../norvo.ts';
import type { InitializedAccount } from './createInitAccount.ts';

const subscribeWarningMs = 60_000;

export type RunningAccount = InitializedAccount & { isSyncFailed: ReadonlyObservable<boolean> };

/** Starts an account's refresh loop once, as soon as start-up data has come from the service. */
export function withRefreshLoop(
  accountId: string,
  account: InitializedAccount,
  refreshScope: HomePageParams['features']['rendererRefreshScope'],
): RunningAccount {
  const isSyncFailed = observable(false);
  // Before any view hears of it, so that none repeats the same load.
  isSyncFailed.subscribe(() => {
    if (!isSyncFailed.getValue()) retryFailedLoads();
  });
  let isDisposed = false;
  let stopLoop: (() => void) | undefined;

  function startIfNeeded(globalData: RuntimeStartupData) {
    // A set stopLoop marks a loop that already runs, so later start-up data doesn't start a second
    // one. Data that fails the check changes nothing, and a later call can still start the loop.
    if (isDisposed || stopLoop || !isIGlobalConfig(globalData)) return;
    // Logs the delay unless a subscribe record arrives or the loop is stopped within 60_000 ms,
    // one minute.
    const timer = setTimeout(
      () => traceMonitor.logCustom({ p1: 'subscribe_completion_delayed' }),
      subscribeWarningMs,
    );
    const stop = initMailRefresh({
      apiOrigin: account.accountEndpoint.apiOrigin,
      accessTokenManager: account.accessTokenManager,
      globalConfigSDK: account.sdkInstance.globalConfigSDK,
      requestClient: account.requestClient,
      globalEventBus: account.sdkInstance.eventBus,
      globalData,
      refreshScope,
      onSyncFailedChange: isSyncFailed.setValue,
      logSubscribeApi(record) {
        clearTimeout(timer);
        traceMonitor.logApi(record);
      },
    });
    stopLoop = () => {
      clearTimeout(timer);
      stop();
    };
  }

  // The main process notices a lost or restored connection minutes before the next refresh.
  let isUnreachable = false;
  function followReachability(unreachableIds: readonly string[]) {
    // Only a change of this account's own state passes. For account 'a', a step from [] to ['b']
    // compares false with false and returns, so what the loop has reported in isSyncFailed isn't
    // overwritten.
    if (unreachableIds.includes(accountId) === isUnreachable) return;
    isUnreachable = !isUnreachable;
    isSyncFailed.setValue(isUnreachable);
  }
  const { networkConnectStatus } = norvo;
  const stopWatching = networkConnectStatus.on('onUnreachableAccountsChange', (_event, ids) =>
    followReachability(ids),
  );
  // An account that is unreachable already would not be seen to recover.
  void networkConnectStatus.getUnreachableAccountIds().then(followReachability);

  startIfNeeded(account.startupData);
  return {
    ...account,
    isSyncFailed,
    async refreshStartupData() {
      const fresh = await account.refreshStartupData();
      // The caller gets the result as it came. Only a successful one with data can start the loop.
      if (fresh.isOk() && fresh.value) startIfNeeded(fresh.value);
      return fresh;
    },
    dispose() {
      // A second call does nothing. The flag also keeps a refreshStartupData call that is still
      // under way from starting a loop afterwards.
      if (isDisposed) return;
      isDisposed = true;
      stopLoop?.();
      stopWatching();
      account.dispose();
    },
  };
}
