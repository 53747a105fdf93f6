import type { SerializedResult } from 'corvane-err-utils';

/** The response for an account that keeps no mail for offline use; its settings are then hidden. */
export const OFFLINE_CACHE_SETTINGS_UNAVAILABLE = 'desktop_offline_settings_unavailable';

/** What each account keeps for offline use. */
export interface OfflineCacheSettingsContract {
  methods: {
    load(accountId: string): SerializedResult;
    replace(change: { accountId: string; settings: unknown }): SerializedResult<undefined>;
  };
  events: Record<never, never>;
}
