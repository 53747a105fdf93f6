import type {
  EventBackup,
  EventBackupStorage,
  MailBackup,
  MailBackupStorage,
} from 'corvane-core-sdk';
import type { AccountInfo } from '#common/bridge/accountManager.ts';
import { createRequiredContext } from './createRequiredContext.ts';

export type DesktopAccountInfo = AccountInfo;

/** Each action reports its own failure. While one is running, all others but logout are dropped. */
export type AccountActions = {
  onAddAccount: (email?: string) => void;
  onRemoveAccount: (accountId: string) => void;
  onLogoutAccount: (accountId: string) => void;
  onSetPrimary: (accountId: string) => void;
  onReverifyAccount: (accountId: string) => Promise<void>;
  onRetryAccount: (accountId: string) => Promise<void>;
};

/** What an account that can't be used at the moment has only on this computer. */
export interface LockedDrafts {
  account: DesktopAccountInfo;
  mails: readonly MailBackup[];
  events: readonly EventBackup[];
  mailStorage: MailBackupStorage;
  eventStorage: EventBackupStorage;
}

/** All accounts of this installation, including those that are offline or signed out. */
export type AccountManagement = {
  isMultiAccount: boolean;
  accounts: readonly DesktopAccountInfo[];
  primaryAccountId: string | undefined;
  accountActions: AccountActions;
  lockedDrafts: readonly LockedDrafts[];
  reloadLockedDrafts: () => Promise<void>;
};

const seam = createRequiredContext<AccountManagement>(
  'useAccountManagement requires an AccountManagementProvider',
);

export const AccountManagementProvider = seam.Provider;
export const useAccountManagement = seam.useValue;
