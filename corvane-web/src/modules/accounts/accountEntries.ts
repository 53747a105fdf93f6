import type { TFunction } from 'i18next';
import type { AccountActions, DesktopAccountInfo } from '#web/hooks/index.ts';

export type AccountMenuActions = Pick<
  AccountActions,
  'onReverifyAccount' | 'onRemoveAccount' | 'onRetryAccount' | 'onSetPrimary'
>;

type AccountMenuItem = { key: string; label: string; onClick: () => void; disabled?: boolean };

export function buildAccountMenuItems({
  account: { accountId, status },
  t,
  isPrimary,
  ...actions
}: AccountMenuActions & { account: DesktopAccountInfo; t: TFunction; isPrimary: boolean }): {
  items: AccountMenuItem[];
} {
  const item = (key: string, label: string, action: keyof AccountMenuActions) => ({
    key,
    label,
    onClick: () => actions[action](accountId),
  });
  if (status === 'ready') {
    const setPrimary = item('setPrimary', t('mail.account.set_primary'), 'onSetPrimary');
    const logout = item('logout', t('account.logout'), 'onRemoveAccount');
    return { items: [logout, { ...setPrimary, disabled: isPrimary }] };
  }
  const recover =
    status === 'offline'
      ? item('retry', t('misctext.retry'), 'onRetryAccount')
      : item('reverify', t('desktop.mail.account.restore_failed.retry'), 'onReverifyAccount');
  return { items: [recover, item('remove', t('mail.account.settings.remove'), 'onRemoveAccount')] };
}

export type SettingsAccountRow = {
  id: string;
  /** Absent for an account whose settings can't be opened. */
  settingsAccountId?: string;
  email: string;
  description?: string;
  isPrimary: boolean;
  status: string;
  actions: { id: string; label: string; danger?: boolean; onClick: () => unknown }[];
};

export const accountStatusKeys = {
  ready: 'mail.account.settings.loggedIn',
  offline: 'mail.account.settings.offline',
  reauth_required: 'mail.account.settings.reauthRequired',
} as const;

/** The rows of the account list in the settings. */
export function buildSettingsAccountRows({
  accounts,
  primaryAccountId,
  accountActions,
  t,
}: {
  accounts: readonly DesktopAccountInfo[];
  primaryAccountId: string | undefined;
  accountActions: AccountMenuActions;
  t: TFunction;
}): SettingsAccountRow[] {
  return accounts.map(({ accountId, email, displayName, status }) => {
    const action = (id: string, label: string, name: keyof AccountMenuActions) => ({
      id,
      label,
      onClick: () => accountActions[name](accountId),
    });
    const remove = {
      ...action('remove', t('mail.account.settings.remove'), 'onRemoveAccount'),
      danger: true,
    };
    const actions = {
      ready: [{ ...remove, label: t('mail.account.settings.logout') }],
      offline: [action('retry', t('misctext.retry'), 'onRetryAccount'), remove],
      reauth_required: [
        action('relogin', t('mail.account.settings.relogin'), 'onReverifyAccount'),
        remove,
      ],
    };
    return {
      id: accountId,
      settingsAccountId: status === 'ready' ? accountId : undefined,
      email,
      description: displayName && displayName !== email ? displayName : undefined,
      isPrimary: accountId === primaryAccountId,
      status: t(accountStatusKeys[status]),
      actions: actions[status],
    };
  });
}
