import type { AccountStore } from './state/AccountStore.ts';
import type { TokenStore } from './state/TokenStore.ts';

/** What the interfaces of one running service share. */
export interface ServiceContext {
  /** Where the service answers, without a slash at the end. */
  origin: string;
  /** Where it answers over TLS, as the push connection wants it. */
  secureOrigin: string;
  accounts: AccountStore;
  tokens: TokenStore;
}
