import { type EitherResult, ok } from 'corvane-err-utils';
import { type SettingsV2, settingsV2Choices, settingsV2Defaults } from 'corvane-request-routes';
import { onFailedWrite } from '../../base/followFailedWrites.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';

export type { SettingsV2 };
export type SettingsV2Key = keyof SettingsV2;

type Entries = Readonly<Record<string, unknown>>;
const defaults: Entries = settingsV2Defaults;
const choices: Readonly<Record<string, readonly unknown[]>> = settingsV2Choices;
type Subscription = { keys: readonly string[]; listener: (entries: SettingsV2) => void };
type Load = Promise<EitherResult<unknown>>;

/** The account's second-generation settings, cached by key. */
export function createSettingsV2Store({
  requestClient,
  onDispose,
}: Pick<SdkDeps, 'requestClient' | 'onDispose'>) {
  const cache = new Map<string, unknown>();
  const subscriptions = new Set<Subscription>();
  const loads = new Map<string, Load>();
  /** When the request behind each cached value started, or when the value was saved. */
  const writtenAt = new Map<string, number>();
  let clock = 0;
  let batch: { keys: Set<string>; load: Load } | undefined;

  function read(key: string): unknown {
    const stored = cache.get(key);
    const isKnown = choices[key]?.includes(stored) ?? true;
    return (isKnown ? stored : undefined) ?? defaults[key];
  }
  const select = (keys: readonly string[]) =>
    Object.fromEntries(keys.map((key) => [key, read(key)])) as SettingsV2;

  function store(entries: Entries, asOf = ++clock) {
    const changed = new Set<string>();
    for (const [key, value] of Object.entries(entries)) {
      if ((writtenAt.get(key) ?? 0) > asOf) continue;
      writtenAt.set(key, asOf);
      if (cache.get(key) !== value) changed.add(key);
      cache.set(key, value);
    }
    for (const { keys, listener } of subscriptions) {
      const changedKeys = keys.filter((key) => changed.has(key));
      if (changedKeys.length > 0) listener(select(changedKeys));
    }
  }

  async function sendBatch(keys: Set<string>): Load {
    // Reads made in the same tick share one request.
    await Promise.resolve();
    const load = batch?.load;
    batch = undefined;
    const startedAt = ++clock;
    const result = await requestClient.request('SettingsV2GetSettings', { keys: [...keys] });
    for (const key of keys) if (loads.get(key) === load) loads.delete(key);
    if (result.isErr()) return result;
    const unset = Object.fromEntries([...keys].map((key) => [key, undefined]));
    store({ ...unset, ...result.value.settings }, startedAt);
    return result;
  }

  function load(key: string): Load {
    if (!batch) {
      const keys = new Set<string>();
      batch = { keys, load: sendBatch(keys) };
    }
    batch.keys.add(key);
    loads.set(key, batch.load);
    return batch.load;
  }

  onDispose(
    onFailedWrite(() => {
      for (const key of new Set([...subscriptions].flatMap(({ keys }) => keys))) void load(key);
    }),
  );

  return {
    /** With `useCache`, requests only the keys that are neither cached nor being loaded. */
    async get<Key extends SettingsV2Key>(
      keys: readonly Key[],
      { useCache = false }: { useCache?: boolean } = {},
    ): Promise<EitherResult<Pick<SettingsV2, Key>>> {
      const results = await Promise.all(
        useCache
          ? keys.filter((key) => !cache.has(key)).map((key) => loads.get(key) ?? load(key))
          : keys.map(load),
      );
      for (const result of results) if (result.isErr()) return result;
      return ok(select(keys));
    },

    /** The cached values, or undefined unless all of the keys are cached. */
    peek<Key extends SettingsV2Key>(keys: readonly Key[]): Pick<SettingsV2, Key> | undefined {
      return keys.every((key) => cache.has(key)) ? select(keys) : undefined;
    },

    /** Calls the listener with the changed values among `keys`. Returns an unsubscribe function. */
    subscribe<Key extends SettingsV2Key>(
      keys: readonly Key[],
      listener: (entries: Pick<SettingsV2, Key>) => void,
    ): () => void {
      const subscription = { keys, listener };
      subscriptions.add(subscription);
      return () => void subscriptions.delete(subscription);
    },

    /** Subscribers see the new values once the service has saved them. */
    async update(settings: Partial<SettingsV2>): Promise<EitherResult<undefined>> {
      const result = await requestClient.request('SettingsV2UpdateSettings', { settings });
      if (result.isErr()) return result;
      store({ ...settings });
      return ok();
    },

    setCachedValue(entries: Entries): void {
      for (const key of cache.keys()) if (!Object.hasOwn(entries, key)) cache.delete(key);
      store(entries);
    },

    fillMissingCachedValues(entries: Entries): void {
      store(Object.fromEntries(Object.entries(entries).filter(([key]) => !cache.has(key))));
    },
  };
}

export type SettingsV2Store = ReturnType<typeof createSettingsV2Store>;
