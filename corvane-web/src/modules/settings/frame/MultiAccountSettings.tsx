import { useObservable } from 'corvane-component';
import type { ParseKeys } from 'i18next';
import { type ComponentType, createContext, type ReactNode, use, useState } from 'react';
import { AccountListStatus, SpinLoading } from '#web/components/index.ts';
import { RouteAccount, UnsavedEditsContext, useAccounts, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AccountInfoBar } from './AccountInfoBar.tsx';
import { SettingsLoadError } from './states.tsx';

/** Switches the whole settings tab, whose menu depends on the account. Absent outside of the tab. */
export const SelectSettingsAccountContext = createContext<
  ((accountId: string) => void) | undefined
>(undefined);

/** Renders its children for the given account; nothing of their state survives a change of it. */
export function SettingsAccountScope({
  accountId,
  children,
}: {
  accountId: string;
  children: ReactNode;
}) {
  return (
    <RouteAccount
      routeAccountId={accountId}
      renderLoading={() => <SpinLoading size="large" />}
      renderError={(error, retry) => <SettingsLoadError error={error} reload={retry} />}
    >
      {children}
    </RouteAccount>
  );
}

/**
 * Lets the user choose the account of a page. Hooks see that account only inside the components
 * that `render` returns.
 */
export function MultiAccountSettings({
  title,
  render,
}: {
  title: ReactNode;
  render: (parts: { accountSwitcher?: ReactNode }) => ReactNode;
}) {
  const list = useObservable(useAccounts().accountList);
  const hostAccountId = useCoreSDK().accountId;
  const [pickedAccountId, setPickedAccountId] = useState<string>();
  const selectAccount = use(SelectSettingsAccountContext) ?? setPickedAccountId;
  const { exist, confirmLeave } = use(UnsavedEditsContext);
  const hasEdits = useObservable(exist);
  if (!list?.isOk()) return <AccountListStatus result={list} />;

  const accounts = list.value;
  const isPickedReady = accounts.some(({ accountId }) => accountId === pickedAccountId);
  // Edits stay even if their account has to sign in again.
  if (pickedAccountId && !isPickedReady && !hasEdits) setPickedAccountId(undefined);
  const accountId = pickedAccountId ?? hostAccountId;
  const canSwitch = accounts.length > 1 || accountId !== hostAccountId;
  const accountSwitcher = canSwitch ? (
    <AccountInfoBar
      title={title}
      accounts={accounts}
      selectedAccountId={accountId}
      onAccountChange={(picked) => confirmLeave(() => selectAccount(picked))}
    />
  ) : undefined;
  return (
    <SettingsAccountScope accountId={accountId}>{render({ accountSwitcher })}</SettingsAccountScope>
  );
}

/** What the content of a per-account page passes on to `SettingsPage`. */
export type AccountPageProps = { title: string; header?: ReactNode };

/** Makes a page whose content works on the account that the user chooses. */
export function createAccountPage(titleKey: ParseKeys, Content: ComponentType<AccountPageProps>) {
  return function AccountPage() {
    const { t } = useTranslation();
    const title = t(titleKey);
    return (
      <MultiAccountSettings
        title={title}
        render={({ accountSwitcher }) => <Content title={title} header={accountSwitcher} />}
      />
    );
  };
}
