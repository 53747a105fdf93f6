/*
 * Connects the bridge to the offline caches of the accounts: one fragment loads and replaces
 * settings, the other describes the caches and starts a pass. Both look up the account's instance
 * by its id and go on from its offline cache. Failures travel as results, which are serialized
 * before they cross the bridge.
 */
import { type EitherResult, err, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { OfflineCacheDebugContract } from '#common/bridge/offlineCacheDebug.ts';
import {
  OFFLINE_CACHE_SETTINGS_UNAVAILABLE,
  type OfflineCacheSettingsContract,
} from '#common/bridge/offlineCacheSettings.ts';
import { type BackgroundWorkScheduler, offlineStorageWriteScope } from '../scheduler/index.ts';
import { type OfflineCacheRuntime, offlineCacheUnavailable } from './createOfflineCacheRuntime.ts';
import type { OfflineCacheSettingsService } from './createOfflineCacheSettingsService.ts';

type GetInstance = (
  accountId: string,
) => Promise<EitherResult<{ offlineCache: OfflineCacheRuntime }>>;

export function createOfflineCacheSettingsFragment({
  isEnabled,
  getInstance,
}: {
  /** The account's stored offline switch. */
  isEnabled(accountId: string): EitherResult<boolean | undefined>;
  getInstance: GetInstance;
}) {
  async function withSettings<T>(
    accountId: string,
    use: (settings: OfflineCacheSettingsService) => Promise<EitherResult<T>>,
  ): Promise<EitherResult<T>> {
    // The switch is checked before the instance is requested, so an account with offline mode off
    // doesn't get that far. A value that was never stored is undefined and counts as off.
    const enabled = isEnabled(accountId);
    if (enabled.isErr()) return enabled;
    if (!enabled.value) {
      const reason = 'Offline settings are unavailable';
      return err({ code: OFFLINE_CACHE_SETTINGS_UNAVAILABLE, reason });
    }
    const instance = await getInstance(accountId);
    if (instance.isErr()) return instance;
    const settings = await instance.value.offlineCache.getSettings();
    // The cache may have no settings service to offer even though the switch is on.
    return settings ? use(settings) : offlineCacheUnavailable;
  }

  return new BridgeFragment<OfflineCacheSettingsContract>('offlineCacheSettings', {
    load: async (_event, accountId) =>
      serializeResult(await withSettings(accountId, ({ load }) => load())),
    replace: async (_event, { accountId, settings }) =>
      serializeResult(await withSettings(accountId, ({ replace }) => replace(settings))),
  });
}

export function createOfflineCacheDebugFragment({
  scheduler,
  listAccountIds,
  getInstance,
}: {
  scheduler: BackgroundWorkScheduler;
  listAccountIds(): string[];
  getInstance: GetInstance;
}) {
  async function describe(accountId: string) {
    const instance = await getInstance(accountId);
    // An account whose instance can't be had is still listed, with an undefined state. One such
    // failure therefore doesn't hide the states of the other accounts.
    const state = instance.isOk() ? await instance.value.offlineCache.getState() : undefined;
    return { accountId, state };
  }

  return new BridgeFragment<OfflineCacheDebugContract>('offlineCacheDebug', {
    getStates: async () => ({
      scheduler: scheduler.getSnapshot(),
      accounts: await Promise.all(listAccountIds().map(describe)),
    }),
    async run(_event, accountId) {
      const instance = await getInstance(accountId);
      if (instance.isErr()) return serializeResult<undefined>(instance);
      // A full disk can have paused this scope, and a pass would then wait for its writes.
      // Allowing one retry first lets the requested run make an attempt.
      scheduler.allowOneRetry(offlineStorageWriteScope);
      return serializeResult(await instance.value.offlineCache.run());
    },
  });
}
