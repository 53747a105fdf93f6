import type { BasicError } from 'corvane-err-utils';
import type { DesktopAccountInfo } from '#web/hooks/host/index.ts';

export type AccountDirectorySnapshot = {
  /** Absent until the list has been read. */
  accounts?: readonly DesktopAccountInfo[];
  /** Always a ready account. */
  primaryAccountId?: string;
  error?: BasicError;
};

export const isReadyAccount = ({ status }: DesktopAccountInfo) => status === 'ready';

export function hasOtherReadyAccount(accounts: readonly DesktopAccountInfo[], accountId: string) {
  return accounts.some((account) => account.accountId !== accountId && isReadyAccount(account));
}

export function findAccount({ accounts }: AccountDirectorySnapshot, accountId: string) {
  return accounts?.find((account) => account.accountId === accountId);
}

/** Returns the preferred account if it is ready, else the first one that is. */
export function resolvePrimaryAccountId(
  accounts: readonly DesktopAccountInfo[],
  preferredId?: string,
): string | undefined {
  const readyIds = accounts.filter(isReadyAccount).map(({ accountId }) => accountId);
  return readyIds.find((id) => id === preferredId) ?? readyIds[0];
}

/** Whether a removal would now have other consequences than those that the user confirmed. */
export function isRemovalConfirmationStale({
  accountId,
  confirmed,
  current,
}: {
  accountId: string;
  confirmed: AccountDirectorySnapshot;
  current: AccountDirectorySnapshot;
}): boolean {
  const before = findAccount(confirmed, accountId);
  const now = findAccount(current, accountId);
  if (!before || !now || before.status !== now.status) return true;
  if (confirmed.primaryAccountId !== current.primaryAccountId) return true;
  return (
    confirmed.primaryAccountId === accountId &&
    hasOtherReadyAccount(confirmed.accounts ?? [], accountId) !==
      hasOtherReadyAccount(current.accounts ?? [], accountId)
  );
}
