import { type EventRecord, encodeFields, joinBatch } from './batch.ts';
import { getUUID } from './getUUID.ts';
import { type Fields, isFields, isInObjectInclude, toSentFields } from './values.ts';

/** Adds to a tracker. What it returns is what `use` returns, such as a function that logs. */
export type TrackerPlugin<Config, Api> = (tracker: Core, config?: Config) => Api;

// biome-ignore lint/suspicious/noExplicitAny: a list may hold plug-ins of all kinds.
type AnyPlugin = TrackerPlugin<any, unknown>;

export interface LogOptions {
  /** False sends the record at once and alone. */
  combo?: boolean;
}

type ConfigListener = (change: Fields, config: Fields) => void;
type Hooked = (this: Core, ...args: unknown[]) => unknown;

const defaultUrlLimit = 16_000;
/** Each request costs a page a millisecond. */
const defaultMergeMs = 5000;
const waitingLimit = 500;
/** Settings that are the tracker's own business. */
const unsentKeys: ReadonlySet<string> = new Set([
  'requiredFields',
  'urlLimit',
  'queueGlobalName',
  'debug',
]);

/** Warns of a record that can't be written. */
export function logParseErr(message: string, record: Fields): void {
  console.warn(`[ORVIK] 日志解析报错，埋点将被丢弃 => ${message}`, record);
}

/**
 * What the trackers of pages and of the main process share: it holds events back until it knows the
 * user, merges those that come shortly after each other, and hands batches of them to `send`.
 * No operation ever throws.
 */
export abstract class Core {
  readonly _config: Fields;
  /** Wait for the merge timer. */
  _queue: EventRecord[] = [];
  /** Wait for the required fields. */
  _reqQueue: { record: EventRecord; combo: boolean | undefined }[] = [];
  readonly _plugins = new Map<AnyPlugin, unknown>();
  readonly _subscribers: { onConfigUpdated: ConfigListener[] } = { onConfigUpdated: [] };
  _timeout: ReturnType<typeof setTimeout> | 0 = 0;

  constructor(config: Fields, version = '3.3.13') {
    this._config = {
      sdk_version: version,
      pv_id: getUUID(),
      timezone_offset: new Date().getTimezoneOffset(),
      ...config,
    };
  }

  /** Delivers one encoded batch. */
  abstract send(text: string): void;

  /** Sets one entry, or several at once. */
  setConfig(...change: [entries: Fields] | [key: string, value: unknown]): void {
    const [first, value] = change;
    const entries = typeof first === 'string' ? { [first]: value } : first;
    const isChange = !isInObjectInclude(entries, this._config);
    if (this._reqQueue.length === 0) {
      if (!isChange) return;
      // They were logged under the present configuration.
      this._sendAll();
      this.#apply(entries);
      return;
    }
    if (isChange) this.#apply(entries);
    if (this.#lacksField()) return;
    const waiting = this._reqQueue;
    this._reqQueue = [];
    for (const { record, combo } of waiting) this._send(record, combo);
  }

  getConfig(): Fields;
  getConfig(key: string): unknown;
  getConfig(key?: string): unknown {
    return key === undefined ? this._config : this._config[key];
  }

  onConfigUpdated(listener: ConfigListener): void {
    this._subscribers.onConfigUpdated.push(listener);
  }

  log(type: string, data: Fields = {}, { combo }: LogOptions = {}): void {
    // The analytics service files events under the product.
    if (!type || !this._config.pid) return;
    data.ts ||= Date.now();
    data.type = type;
    this.debug('[ORVIK] log', type, data);
    const record = toSentFields(data);
    if (!this.#lacksField()) this._send(record, combo);
    else if (this._reqQueue.length < waitingLimit) this._reqQueue.push({ record, combo });
  }

  /** Registers a plug-in once; later calls return what the first one did. */
  use<Config, Api>(plugin: TrackerPlugin<Config, Api>, config?: Config): Api;
  use(plugins: readonly (AnyPlugin | readonly [AnyPlugin, unknown])[]): unknown[];
  use(
    plugin: AnyPlugin | readonly (AnyPlugin | readonly [AnyPlugin, unknown])[],
    config?: unknown,
  ): unknown {
    if (typeof plugin !== 'function') {
      return plugin.map((one) => (typeof one === 'function' ? this.use(one) : this.use(...one)));
    }
    if (!this._plugins.has(plugin)) this._plugins.set(plugin, plugin(this, config));
    return this._plugins.get(plugin);
  }

  /** Runs `hook` ahead of a function; the array that it returns replaces the arguments. */
  before(wrapped: Hooked, hook: Hooked): (...args: unknown[]) => void {
    return (...args) => {
      const run = (replaced: unknown) =>
        void wrapped.apply(this, Array.isArray(replaced) ? replaced : args);
      const result = hook.apply(this, args);
      // A rejection means that the function isn't to run.
      if (result instanceof Promise) result.then(run, () => undefined);
      else run(result);
    };
  }

  _send(record: EventRecord, combo?: boolean): void {
    if (combo === false) {
      const text = this._processData([record]);
      if (text !== undefined) this.send(text);
      return;
    }
    this._queue.push(record);
    this._timeout ||= setTimeout(
      () => this._sendAll(),
      Number(this._config.mergeInterval ?? defaultMergeMs),
    );
  }

  /** Sends the batch queue, in as many batches as the limit of their length requires. */
  _sendAll(): void {
    if (this._timeout) clearTimeout(this._timeout);
    this._timeout = 0;
    const queue = this._queue;
    if (queue.length === 0) return;
    this._queue = [];
    const limit = Number(this._config.urlLimit ?? defaultUrlLimit);
    const common = this.#encodeCommon();
    let batch: string[] = [];
    let length = common.length;
    for (const record of queue) {
      const text = this.#encode(record);
      if (text === undefined) continue;
      // One that is too long for any batch leaves alone.
      if (batch.length > 0 && length + 1 + text.length > limit) {
        this.send(joinBatch(common, batch));
        batch = [];
        length = common.length;
      }
      batch.push(text);
      length += 1 + text.length;
    }
    if (batch.length > 0) this.send(joinBatch(common, batch));
  }

  /** One batch of these records; undefined when none of them can be written. */
  _processData(records: readonly EventRecord[], config = this._getSendConfig()) {
    const texts = records.flatMap((record) => this.#encode(record) ?? []);
    return texts.length > 0 ? joinBatch(this.#encodeCommon(config), texts) : undefined;
  }

  /** The common fields of every batch. */
  _getSendConfig(): EventRecord {
    const sent = toSentFields(this._config);
    for (const key in sent) {
      if (unsentKeys.has(key) || key.startsWith('plugin')) delete sent[key];
    }
    return sent;
  }

  protected debug(...parts: unknown[]): void {
    if (this._config.debug) console.log(...parts);
  }

  #lacksField(): boolean {
    const { requiredFields } = this._config;
    if (!Array.isArray(requiredFields)) return false;
    return requiredFields.some((key) => {
      const value = this._config[key];
      return value === undefined || value === null || value === '';
    });
  }

  #apply(change: Fields): void {
    for (const [key, value] of Object.entries(change)) {
      const present = this._config[key];
      this._config[key] = isFields(value) ? { ...(isFields(present) && present), ...value } : value;
    }
    for (const listener of this._subscribers.onConfigUpdated) listener(change, this._config);
  }

  #encodeCommon(config = this._getSendConfig()): string {
    // A broken character in one setting must not hold back every event.
    const whole = Object.entries(config).map(([key, value]) => [
      key.toWellFormed(),
      String(value).toWellFormed(),
    ]);
    return encodeFields(Object.fromEntries(whole));
  }

  #encode(record: EventRecord): string | undefined {
    try {
      return encodeFields(record);
    } catch (error) {
      logParseErr(String(error), record);
      return undefined;
    }
  }
}
