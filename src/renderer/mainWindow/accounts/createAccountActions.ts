/*
 * Turns the account commands of the user interface into calls of the bridge and the directory.
 * Except for logout, the commands run through the guard passed in, so a second one is dropped
 * while the first waits for a dialog or an answer. A guarded command on a listed account checks
 * the latest snapshot first, asks the user where needed and then makes the call, with failures
 * shown through showError. Removal checks the snapshot once more after the question.
 */
import type { BasicError, EitherResult } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { callBridge } from '#common/bridge/callBridge.ts';
import type { AccountActions, DesktopAccountInfo } from '#web/hooks/host/index.ts';
import { norvo } from '../../norvo.ts';
import { findAccount, hasOtherReadyAccount, isRemovalConfirmationStale } from './accountRules.ts';
import type { DesktopAccountDirectory } from './createDesktopAccountDirectory.ts';

export type RunAccountAction = (action: () => Promise<void>) => Promise<void>;

/** Creates a guard that drops an action while an earlier one is still running. */
export function createAccountActionGuard(): RunAccountAction {
  let isRunning = false;
  return async (action) => {
    // A dropped action is not queued: the promise resolves at once, and the caller cannot tell it
    // from a finished one.
    if (isRunning) return;
    isRunning = true;
    try {
      await action();
    } finally {
      // Also reached when the action throws, or one failure would block every later action.
      isRunning = false;
    }
  };
}

export function createAccountActions({
  directory,
  runAccountAction,
  releaseAccount,
  deleteDrafts,
  canChangeAccountContext,
  confirmLogout,
  confirmReverification,
  confirmRemoval,
  onStaleRemoval,
  showError,
}: {
  directory: DesktopAccountDirectory;
  runAccountAction: RunAccountAction;
  releaseAccount: (accountId: string) => void;
  /** Deletes what an account has only on this computer. */
  deleteDrafts: (accountId: string) => Promise<void>;
  canChangeAccountContext: () => boolean;
  confirmLogout: (accountId: string) => Promise<boolean>;
  confirmReverification: (accountId: string) => Promise<boolean>;
  confirmRemoval: (account: DesktopAccountInfo) => Promise<boolean>;
  onStaleRemoval: () => void;
  showError: (error: BasicError, fallbackKey: ParseKeys) => void;
}): AccountActions {
  const { accountManager } = norvo;
  const getSnapshot = directory.snapshot.getValue;
  const getStatus = (accountId: string) => findAccount(getSnapshot(), accountId)?.status;

  // Shows a failed result and returns false, so callers can stop without handling the error
  // themselves. A rejected promise is not caught here and passes on to the caller.
  async function report(
    call: Promise<EitherResult<unknown>>,
    fallbackKey: ParseKeys = 'misctext.operate.fail',
  ): Promise<boolean> {
    const result = await call;
    if (result.isErr()) showError(result.value, fallbackKey);
    return result.isOk();
  }

  return {
    onAddAccount: (email) =>
      runAccountAction(
        async () => void (await report(callBridge(accountManager.addAccount(email)))),
      ),

    onSetPrimary: (accountId) =>
      runAccountAction(async () => {
        if (getStatus(accountId) !== 'ready') return;
        if (getSnapshot().primaryAccountId === accountId) return;
        // Last, because it tells the user about unsaved work.
        if (canChangeAccountContext()) await report(directory.setPrimary(accountId));
      }),

    onReverifyAccount: (accountId) =>
      runAccountAction(async () => {
        if (getStatus(accountId) !== 'reauth_required') return;
        if (!(await confirmReverification(accountId))) return;
        // Comes before the call, because the list may change while the call is still running.
        directory.expectChange();
        await report(callBridge(accountManager.reverifyAccount(accountId)));
      }),

    onRetryAccount: (accountId) =>
      runAccountAction(async () => {
        if (getStatus(accountId) !== 'offline') return;
        directory.expectChange();
        const retry = callBridge(accountManager.retryAccount(accountId));
        await report(retry, 'mail.account.load.failed');
      }),

    onRemoveAccount: (accountId) =>
      runAccountAction(async () => {
        // Kept from before the question, as the state that the user's answer refers to. If the
        // account turns from ready to offline while the dialog is open, the statuses differ and
        // nothing is removed.
        const confirmed = getSnapshot();
        const account = findAccount(confirmed, accountId);
        if (!account) return;
        // Another account becomes primary then, which rebuilds the tabs of all.
        const changesPrimary =
          confirmed.primaryAccountId === accountId &&
          hasOtherReadyAccount(confirmed.accounts ?? [], accountId);
        if (changesPrimary && !canChangeAccountContext()) return;
        if (!(await confirmRemoval(account))) return;
        if (isRemovalConfirmationStale({ accountId, confirmed, current: getSnapshot() })) {
          return onStaleRemoval();
        }
        // The removal of the last account replaces this page before it returns.
        const isLast = confirmed.accounts?.length === 1;
        if (isLast) await deleteDrafts(accountId);
        const isRemoved = await report(callBridge(accountManager.removeAccount(accountId)));
        if (!isRemoved) return;
        // While other accounts remain, the drafts go only after a successful removal, so a failed
        // one loses none of them.
        if (!isLast) await deleteDrafts(accountId);
        releaseAccount(accountId);
      }),

    // Outside the guard: a logout must never be dropped.
    async onLogoutAccount(accountId) {
      if (!(await confirmLogout(accountId))) return;
      if (await report(directory.logoutAccount(accountId))) releaseAccount(accountId);
      else await directory.refresh();
    },
  };
}
