import type { SerializedResult } from 'corvane-err-utils';

/** The access token of each account, which the main process keeps fresh. */
export interface AccessTokenManagerContract {
  methods: {
    getAccessToken(accountId: string): SerializedResult<string>;
    /** Renews the token, unless the one that was refused has been replaced since. */
    refreshAccessToken(accountId: string, refusedToken?: string): SerializedResult<string>;
  };
  events: Record<never, never>;
}
