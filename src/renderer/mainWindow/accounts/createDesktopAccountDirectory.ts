import { observable, type ReadonlyObservable } from 'corvane-utils';
import { callBridge } from '#common/bridge/callBridge.ts';
import { norvo } from '../../norvo.ts';
import { type AccountDirectorySnapshot, resolvePrimaryAccountId } from './accountRules.ts';

export type DesktopAccountDirectory = ReturnType<typeof createDesktopAccountDirectory>;

/** Follows the main process's accounts and decides which one is primary. */
export function createDesktopAccountDirectory() {
  const { accountManager } = norvo;
  const snapshot = observable<AccountDirectorySnapshot>({});
  let latestRead: Promise<AccountDirectorySnapshot> | undefined;

  async function read(): Promise<AccountDirectorySnapshot & { preferredId?: string }> {
    const [accounts, preferred] = await Promise.all([
      callBridge(accountManager.getAccountList()),
      callBridge(accountManager.getPrimaryAccount()),
    ]);
    // The last good list stays, so that one failed read doesn't take the open tabs away.
    if (accounts.isErr()) return { ...snapshot.getValue(), error: accounts.value };
    const preferredId = preferred.isOk() ? preferred.value : snapshot.getValue().primaryAccountId;
    const primaryAccountId = resolvePrimaryAccountId(accounts.value, preferredId);
    return { accounts: accounts.value, primaryAccountId, preferredId };
  }

  /** Resolves when the snapshot is current. */
  async function refresh(): Promise<void> {
    const reading = read();
    latestRead = reading;
    const { preferredId, ...next } = await reading;
    if (latestRead !== reading) return void (await latestRead);
    snapshot.setValue(next);
    if (!next.error && next.primaryAccountId && next.primaryAccountId !== preferredId) {
      void callBridge(accountManager.setPrimaryAccount(next.primaryAccountId));
    }
  }

  const unsubscribe = accountManager.on('accountListChanged', () => void refresh());
  void refresh();

  return {
    snapshot: snapshot as ReadonlyObservable<AccountDirectorySnapshot>,
    refresh,
    setPrimary: (accountId: string) => callBridge(accountManager.setPrimaryAccount(accountId)),
    logoutAccount: (accountId: string) => callBridge(accountManager.logoutAccount(accountId)),
    dispose() {
      latestRead = undefined;
      unsubscribe();
    },
  };
}
