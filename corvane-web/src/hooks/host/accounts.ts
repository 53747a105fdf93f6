import type { EitherResult } from 'corvane-err-utils';
import type { ReadonlyObservable } from 'corvane-utils';
import type { CoreSDK } from './coreSDK.tsx';
import { createRequiredContext } from './createRequiredContext.ts';

export type SignedInAccount = { accountId: string; email: string; displayName?: string };

export type GetAccountCoreSdk = (accountId: string) => Promise<EitherResult<CoreSDK>>;

/** The accounts that are signed in. */
export type AccountDirectory = {
  /** Nothing while the directory is loading: never proof that there is only one account. */
  accountList: ReadonlyObservable<EitherResult<readonly SignedInAccount[]> | undefined>;
  getAccountCoreSdk: GetAccountCoreSdk;
};

const seam = createRequiredContext<AccountDirectory>('useAccounts requires an AccountsProvider');

export const AccountsProvider = seam.Provider;
export const useAccounts = seam.useValue;
