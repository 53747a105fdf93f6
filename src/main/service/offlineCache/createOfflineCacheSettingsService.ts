/*
 * Holds an account's offline cache settings in memory as an observable result, filled from the
 * store at creation and updated by later successful loads and replacements. Those later store
 * accesses pass through one serial queue. Callers read or watch the value through the policy,
 * while a load also adds the current folders.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { createSerialQueue, observable } from 'corvane-utils';
import type {
  LoadedOfflineCacheSettings,
  OfflineCacheSettings,
} from '#common/bridge/offlineCacheSettings.ts';
import type { OfflineCacheSettingsStore } from './settingsStore.ts';

export interface OfflineCachePolicySource {
  getCurrent(): EitherResult<OfflineCacheSettings>;
  subscribe(listener: () => void): () => void;
}

export type GetFolders = () => Promise<EitherResult<LoadedOfflineCacheSettings['folders']>>;

export interface OfflineCacheSettingsService {
  policy: OfflineCachePolicySource;
  load(): Promise<EitherResult<LoadedOfflineCacheSettings>>;
  replace(settings: OfflineCacheSettings): Promise<EitherResult<undefined>>;
  /** Resolves once the last started operation has ended. */
  dispose(): Promise<void>;
}

const released = err({
  code: 'desktop_offline_settings_account_released',
  reason: 'Account was released before accessing settings',
});

export async function createOfflineCacheSettingsService({
  store,
  isActive,
  getFolders,
}: {
  store: OfflineCacheSettingsStore;
  isActive(): boolean;
  getFolders: GetFolders;
}): Promise<OfflineCacheSettingsService> {
  const current = observable(await store.load());
  const enqueue = createSerialQueue();

  function publish(result: EitherResult<OfflineCacheSettings>) {
    // A failure goes back to the caller but is not published, so the last good settings stay
    // current. A result that arrives after the account was released isn't published either.
    if (result.isOk() && isActive()) current.setValue(result);
    return result;
  }

  async function reload() {
    if (!isActive()) return released;
    // Checked again inside the queue, because a replacement queued earlier may have published
    // settings by now, and reading the store would be needless.
    return current.getValue().isOk() ? current.getValue() : publish(await store.load());
  }

  return {
    policy: { getCurrent: current.getValue, subscribe: current.subscribe },
    async load() {
      const settings = current.getValue().isOk() ? current.getValue() : await enqueue(reload);
      if (settings.isErr()) return settings;
      return (await getFolders()).applyOnOk((folders) => ({ settings: settings.value, folders }));
    },
    replace: (settings) =>
      enqueue(async () => {
        const saved = isActive() ? publish(await store.replace(settings)) : released;
        return saved.isErr() ? saved : ok();
      }),
    // An empty task at the end of the queue resolves after those queued before it.
    dispose: () => enqueue(async () => undefined),
  };
}
