import { CorVaneButton } from 'corvane-component';
import type { BasicError, SerializedResult } from 'corvane-err-utils';
import { callBridge } from '#common/bridge/callBridge.ts';
import { ErrorMessage, Result } from '#web/components/index.ts';
import { type DesktopAccountInfo, useAccountManagement, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  OfflineAccountsOnlyView,
  ReauthRequiredAccountsOnlyView,
} from '#web/modules/accounts/index.ts';
import { LockedDraftsSection } from '#web/modules/compose/index.ts';
import { norvo } from '../../norvo.ts';

/** What the window shows while no account is ready. */
export function AccountGate() {
  const { accounts, accountActions } = useAccountManagement();
  // The main process is about to replace this page with the login page.
  if (accounts.length === 0) return null;
  return (
    <div>
      {accounts.some(({ status }) => status === 'offline') ? (
        <OfflineAccountsOnlyView accounts={accounts} {...accountActions} />
      ) : (
        <ReauthRequiredAccountsGate accounts={accounts} />
      )}
      {/* As wide as the accounts above it. */}
      <div style={{ contain: 'inline-size' }}>
        <LockedDraftsSection />
      </div>
    </div>
  );
}

/** Calls the bridge outside the action guard, so that signing in again is always possible. */
function ReauthRequiredAccountsGate({ accounts }: { accounts: readonly DesktopAccountInfo[] }) {
  const showError = useShowError();
  async function run(call: Promise<SerializedResult<undefined>>) {
    const result = await callBridge(call);
    if (result.isErr()) showError(result.value, 'misctext.operate.fail');
  }
  return (
    <ReauthRequiredAccountsOnlyView
      accounts={accounts}
      onAddAccount={() => run(norvo.accountManager.addAccount())}
      onReverifyAccount={(accountId) => run(norvo.accountManager.reverifyAccount(accountId))}
    />
  );
}

export function AccountLoadFailure({ error, onRetry }: { error: BasicError; onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <Result
      type="exception"
      maxWidth={420}
      title={t('mail.account.load.failed')}
      subTitle={
        <ErrorMessage {...error} message={error.message ?? t('misctext.loadFailed')} t={t} />
      }
      extra={<CorVaneButton onClick={onRetry}>{t('misctext.retry')}</CorVaneButton>}
    />
  );
}
