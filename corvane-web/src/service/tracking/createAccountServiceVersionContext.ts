import type { ReadonlyObservable } from 'corvane-utils';
import { pageTracker } from './pageTracker.ts';

/** The account's system environment model. */
type ServiceVersionSource = {
  value: { env: { serviceVersion?: string } };
  onUpdate: (listener: () => void) => () => void;
};

export interface TrackedAccount {
  accountId: string;
  source: ServiceVersionSource;
  site?: string;
  /** For a site that can change; it wins over `site`. */
  siteSource?: ReadonlyObservable<string>;
}

/** Keeps the tracker's dimension "dim1" on the service version and the site of the current account. */
export function createAccountServiceVersionContext(
  tracker: Pick<typeof pageTracker, 'setCustomDimension'> = pageTracker,
) {
  const accounts = new Map<string, TrackedAccount>();
  let currentAccountId: string | undefined;
  let subscriptions: (() => void)[] = [];

  function bind(): void {
    for (const unsubscribe of subscriptions) unsubscribe();
    const account = accounts.get(currentAccountId ?? '');
    function update(): void {
      const serviceVersion = account?.source.value.env.serviceVersion || undefined;
      const site = (account?.siteSource?.getValue() ?? account?.site) || undefined;
      tracker.setCustomDimension('dim1', JSON.stringify({ serviceVersion, site }));
    }
    subscriptions = account
      ? [
          account.source.onUpdate(update),
          account.siteSource?.subscribe(update) ?? (() => undefined),
        ]
      : [];
    update();
  }

  return {
    /** Returns a function that releases the account. */
    registerAccount(account: TrackedAccount): () => void {
      const { accountId } = account;
      accounts.set(accountId, account);
      if (accountId === currentAccountId) bind();
      return () => {
        // A newer SDK instance of the account may have registered meanwhile.
        if (accounts.get(accountId) !== account) return;
        accounts.delete(accountId);
        if (accountId === currentAccountId) bind();
      };
    },
    setCurrentAccount(accountId: string | undefined): void {
      if (accountId === currentAccountId) return;
      currentAccountId = accountId;
      bind();
    },
  };
}
