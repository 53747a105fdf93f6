import { useObservable } from 'corvane-component';
import { type ReactNode, useMemo } from 'react';
import { AccountManagementProvider, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { joinSentences } from '#web/utils/strings.ts';
import type { MainWindowRuntime } from '../createMainWindowRuntime.ts';
import { hasUndescribedDrafts, hasUnsavedDrafts } from '../userAgent/DesktopUserAgentProvider.tsx';
import { describeDeletedDrafts, describeRunningWork, ownsDrafts } from './accountLosses.ts';
import { createAccountActions } from './createAccountActions.ts';
import { deletePageState } from './deletePageState.ts';

/** Offers the accounts and their actions to the views. */
export function DesktopAccountManagement({
  runtime,
  children,
}: {
  runtime: MainWindowRuntime;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  const { confirm, message } = useUserAgent();
  const showError = useShowError();
  const { accounts, primaryAccountId } = useObservable(runtime.desktopAccountDirectory.snapshot);

  const accountActions = useMemo(
    () =>
      createAccountActions({
        directory: runtime.desktopAccountDirectory,
        runAccountAction: runtime.runAccountAction,
        releaseAccount(accountId) {
          runtime.accountSdkController.release(accountId);
          deletePageState(accountId);
        },
        async deleteDrafts(accountId) {
          if (ownsDrafts(accountId, runtime)) await runtime.lockedDrafts.deleteOf(accountId);
        },
        showError,
        canChangeAccountContext() {
          if (!runtime.tabs.hasUnsavedWork() && !hasUnsavedDrafts()) return true;
          void message.warning(t('mail.account.switch.unsaved'));
          return false;
        },
        async confirmLogout(accountId) {
          const unsaved = hasUndescribedDrafts() && t('mail.account.logout.unsaved');
          const content = joinSentences(unsaved, await describeRunningWork(accountId, t));
          if (!content) return true;
          const { isConfirmed } = await confirm({
            title: t('misctext.prompt'),
            content,
            okText: t('mail.account.logout.unsaved.ok'),
            isFinal: true,
          });
          return isConfirmed;
        },
        async confirmRemoval(account) {
          const losses = await Promise.all([
            describeRunningWork(account.accountId, t),
            describeDeletedDrafts(account, runtime, t),
          ]);
          const { isConfirmed } = await confirm({
            title: t('mail.account.remove.title', { email: account.email }),
            content: (
              <>
                {t('mail.account.remove.content')}
                {losses.filter(Boolean).map((loss) => (
                  <p key={loss} style={{ margin: '8px 0 0' }}>
                    {loss}
                  </p>
                ))}
              </>
            ),
            okText: t('misctext.remove'),
            isDestructive: true,
          });
          return isConfirmed;
        },
        onStaleRemoval: () => void message.warning(t('mail.account.remove.stale')),
      }),
    [runtime, showError, confirm, message, t],
  );

  const lockedDrafts = useObservable(runtime.lockedDrafts.value);
  const isMultiAccount = runtime.params.features.multiAccount === true;
  const value = useMemo(
    () => ({
      isMultiAccount,
      accounts: accounts ?? [],
      primaryAccountId,
      accountActions,
      lockedDrafts,
      reloadLockedDrafts: runtime.lockedDrafts.reload,
    }),
    [isMultiAccount, accounts, primaryAccountId, accountActions, lockedDrafts, runtime],
  );
  return <AccountManagementProvider value={value}>{children}</AccountManagementProvider>;
}
