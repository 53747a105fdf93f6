import type { CoreSDK } from '#web/hooks/host/index.ts';

/** What a tab configuration may use to rebuild its props, such as a compose model, from a URL. */
export interface TabResolutionContext {
  /** Without an id, returns the default account's SDK. Throws for an account that isn't running. */
  getCoreSdk(accountId?: string): CoreSDK;
}
