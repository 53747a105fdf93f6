import { useObservable } from 'corvane-component';
import { type ReactNode, useCallback, useMemo } from 'react';
import {
  AccountManagementProvider,
  type UserAgent,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getTabDefinition } from '#web/modules/shell/index.ts';
import { joinSentences, listFirstNames } from '#web/utils/strings.ts';
import type { MainWindowRuntime } from '../createMainWindowRuntime.ts';
import { hasUndescribedDrafts, hasUnsavedDrafts } from '../userAgent/DesktopUserAgentProvider.tsx';
import { describeUnfinishedWork } from '../userAgent/unfinishedWork.ts';
import { describeDeletedDrafts, describeRunningWork, ownsDrafts } from './accountLosses.ts';
import { createAccountActions } from './createAccountActions.ts';
import { deletePageState } from './deletePageState.ts';

/** Asks only if there is something to lose. */
const confirmLosses = async (
  confirm: UserAgent['confirm'],
  question: { title: string; content: string; okText: string },
): Promise<boolean> =>
  question.content === '' || (await confirm({ ...question, isFinal: true })).isConfirmed;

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

  const describeUnsavedTabs = useCallback(() => {
    const names = runtime.tabs
      .findUnsavedTabs()
      .map(({ title, moduleType }) =>
        typeof title?.text === 'string' ? title.text : t(getTabDefinition(moduleType).titleKey),
      );
    return names.length > 0 && t('calendar.share.unsaved', { names: listFirstNames(names) });
  }, [runtime, t]);

  const isMultiAccount = runtime.params.features.multiAccount === true;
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
          const key = 'unsaved-tabs';
          message.destroy(key);
          if (!runtime.tabs.hasUnsavedWork() && !hasUnsavedDrafts()) return true;
          const content = joinSentences(t('mail.account.switch.unsaved'), describeUnsavedTabs());
          void message.warning({ key, content });
          return false;
        },
        async confirmLogout(accountId) {
          const unsaved =
            hasUndescribedDrafts() &&
            joinSentences(t('mail.account.logout.unsaved'), describeUnsavedTabs());
          const content = joinSentences(unsaved, await describeRunningWork(accountId, t));
          const okText = t('mail.account.logout.unsaved.ok');
          return confirmLosses(confirm, { title: t('misctext.prompt'), content, okText });
        },
        async confirmReverification(accountId) {
          // It has a window of its own then. Else it replaces this page; exports go on.
          if (isMultiAccount) return true;
          const unsaved = hasUndescribedDrafts() && t('mail.account.relogin.unsaved');
          const content = joinSentences(unsaved, describeUnfinishedWork(accountId));
          const okText = t('mail.account.settings.relogin');
          return confirmLosses(confirm, { title: t('misctext.prompt'), content, okText });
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
    [runtime, isMultiAccount, showError, confirm, message, describeUnsavedTabs, t],
  );

  const lockedDrafts = useObservable(runtime.lockedDrafts.value);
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
