import type { SerializedResult } from 'corvane-err-utils';

/** The response for an account that keeps no mail for offline use; its settings are then hidden. */
export const OFFLINE_CACHE_SETTINGS_UNAVAILABLE = 'desktop_offline_settings_unavailable';

export type AttachmentPolicy =
  { mode: 'none' | 'unlimited' } | { mode: 'limited'; maxByteSizeExclusive: number };

export interface OfflineCacheSettings {
  /** None while the cache is switched off. */
  folderIds: string[];
  /** What `folderIds` was when the cache was switched off. */
  lastFolderIds?: string[];
  /** In days. */
  timeRange: number | 'all';
  /** For attachments that the user has saved or opened. Inline images are always kept. */
  attachmentPolicy: AttachmentPolicy;
}

export interface LoadedOfflineCacheSettings {
  settings: OfflineCacheSettings;
  folders: { id: string; name: string; parentId?: string; order?: number }[];
}

/** What each account keeps for offline use. */
export interface OfflineCacheSettingsContract {
  methods: {
    load(accountId: string): SerializedResult<LoadedOfflineCacheSettings>;
    replace(change: {
      accountId: string;
      settings: OfflineCacheSettings;
    }): SerializedResult<undefined>;
  };
  events: Record<never, never>;
}
