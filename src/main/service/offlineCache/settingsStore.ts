/*
 * Persists the offline cache settings as JSON text under a single key of the user storage. Loading
 * and replacing go through the same schema check, so neither hands out a value that fails it. The
 * defaults stand in only when nothing has been stored; a stored value that can't be read or
 * doesn't fit is an error.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';
import { z } from 'zod';
import type { OfflineCacheSettings } from '#common/bridge/offlineCacheSettings.ts';
import { AppConfigKey, type UserStorage } from '../storage/index.ts';

export interface OfflineCacheSettingsStore {
  load(): Promise<EitherResult<OfflineCacheSettings>>;
  /** Resolves to the settings as they were saved. */
  replace(settings: OfflineCacheSettings): Promise<EitherResult<OfflineCacheSettings>>;
}

/** With the drafts, a mail in writing can be continued after a start without the service. */
export const defaultOfflineCacheSettings: OfflineCacheSettings = {
  folderIds: [SystemFolderIds.inbox, SystemFolderIds.sentitems, SystemFolderIds.draft],
  timeRange: 30,
  attachmentPolicy: { mode: 'limited', maxByteSizeExclusive: 20 * 1024 * 1024 },
};

/**
 * A repeated id keeps its first place: ['a', 'b', 'a'] becomes ['a', 'b']. An empty list passes,
 * an empty id doesn't.
 */
const folderIds = z.array(z.string().min(1)).transform((ids) => [...new Set(ids)]);

const settingsSchema = z.object({
  folderIds,
  lastFolderIds: folderIds.optional(),
  timeRange: z.union([z.literal('all'), z.int().positive()]),
  attachmentPolicy: z.union([
    z.object({ mode: z.enum(['none', 'unlimited']) }),
    z.object({ mode: z.literal('limited'), maxByteSizeExclusive: z.int().positive() }),
  ]),
});

function parseSettings(value: unknown): EitherResult<OfflineCacheSettings> {
  const parsed = settingsSchema.safeParse(value);
  if (parsed.success) return ok(parsed.data);
  return err({ code: 'desktop_offline_settings_invalid', reason: z.prettifyError(parsed.error) });
}

/** Keeps the settings in the user database, so that they outlive a rebuilt or cleared cache. */
export function createOfflineCacheSettingsStore(
  userStorage: Pick<UserStorage, 'getAppConfig' | 'setAppConfig'>,
): OfflineCacheSettingsStore {
  const key = AppConfigKey.OfflineCacheSettings;
  return {
    async load() {
      const stored = await userStorage.getAppConfig(key);
      if (stored.isErr()) return stored;
      if (stored.value === undefined) return ok(defaultOfflineCacheSettings);
      const json = jsonParse(stored.value);
      // Text that isn't JSON goes on as undefined, which the schema rejects, so it ends in the
      // same error code as JSON of the wrong shape.
      return parseSettings(json.isOk() ? json.value : undefined);
    },
    async replace(settings) {
      const parsed = parseSettings(settings);
      if (parsed.isErr()) return parsed;
      const saved = await userStorage.setAppConfig(key, JSON.stringify(parsed.value));
      // Hands back the parsed settings rather than the argument, since duplicate folder ids and
      // unknown fields are gone from what was stored.
      return saved.isErr() ? saved : parsed;
    },
  };
}
