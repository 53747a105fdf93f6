import { observable, type ReadonlyObservable } from 'corvane-utils';
import { callBridge } from '#common/bridge/callBridge.ts';
import { norvo } from '../../norvo.ts';
import type { AccountDirectorySnapshot } from './accountRules.ts';
import { createPrimaryChoice } from './createPrimaryChoice.ts';

export type DesktopAccountDirectory = ReturnType<typeof createDesktopAccountDirectory>;

const waitingChangeIntervalMs = 30_000;

/** Follows the main process's accounts and decides which one is primary. */
export function createDesktopAccountDirectory(hasUnsavedWork: () => boolean) {
  const { accountManager } = norvo;
  const snapshot = observable<AccountDirectorySnapshot>({});
  const primary = createPrimaryChoice(hasUnsavedWork);
  let latestRead: object | undefined;
  let waitingChange: ReturnType<typeof setTimeout> | undefined;

  /** Resolves when the snapshot is current. */
  async function refresh(): Promise<void> {
    const reading = Promise.all([
      callBridge(accountManager.getAccountList()),
      callBridge(accountManager.getPrimaryAccount()),
    ]);
    latestRead = reading;
    const [accounts, preferred] = await reading;
    if (latestRead !== reading) return void (await latestRead);
    const { primaryAccountId: currentId, ...last } = snapshot.getValue();
    if (accounts.isErr()) {
      // The last good list stays, so that one failed read doesn't take the open tabs away.
      return snapshot.setValue({ ...last, primaryAccountId: currentId, error: accounts.value });
    }
    const preferredId = preferred.isOk() ? preferred.value : currentId;
    const primaryAccountId = primary.choose({ accounts: accounts.value, preferredId, currentId });
    clearTimeout(waitingChange);
    if (primary.isWaiting()) {
      waitingChange = setTimeout(() => void refresh(), waitingChangeIntervalMs);
    }
    snapshot.setValue({ accounts: accounts.value, primaryAccountId });
    if (primaryAccountId && primaryAccountId !== preferredId && !primary.isWaiting()) {
      void callBridge(accountManager.setPrimaryAccount(primaryAccountId));
    }
  }

  const unsubscribe = accountManager.on('accountListChanged', () => void refresh());
  void refresh();

  return {
    snapshot: snapshot as ReadonlyObservable<AccountDirectorySnapshot>,
    refresh,
    setPrimary(accountId: string) {
      primary.forgetReplaced();
      return callBridge(accountManager.setPrimaryAccount(accountId));
    },
    expectChange: primary.expectChange,
    logoutAccount: (accountId: string) => callBridge(accountManager.logoutAccount(accountId)),
    dispose() {
      latestRead = undefined;
      clearTimeout(waitingChange);
      unsubscribe();
    },
  };
}
