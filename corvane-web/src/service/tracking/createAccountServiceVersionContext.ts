import { pageTracker } from './pageTracker.ts';

/** The account's system environment model. */
type ServiceVersionSource = {
  value: { env: { serviceVersion?: string } };
  onUpdate: (listener: () => void) => () => void;
};

type TrackedAccount = { accountId: string; site: string; source: ServiceVersionSource };

/** Keeps the tracker's service version and site on those of the current account. */
export function createAccountServiceVersionContext() {
  const accounts = new Map<string, TrackedAccount>();
  let currentAccountId: string | undefined;

  function publish() {
    const account = currentAccountId === undefined ? undefined : accounts.get(currentAccountId);
    pageTracker.setCustomDimension('serviceVersion', account?.source.value.env.serviceVersion);
    pageTracker.setCustomDimension('site', account?.site);
  }

  return {
    /** Returns a function that releases the account. */
    registerAccount(account: TrackedAccount): () => void {
      accounts.set(account.accountId, account);
      const unsubscribe = account.source.onUpdate(publish);
      publish();
      return () => {
        unsubscribe();
        if (accounts.get(account.accountId) === account) accounts.delete(account.accountId);
        publish();
      };
    },
    setCurrentAccount(accountId: string | undefined): void {
      currentAccountId = accountId;
      publish();
    },
  };
}
