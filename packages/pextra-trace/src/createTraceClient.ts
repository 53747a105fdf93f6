import { logMap } from './logMap.ts';
import { getCommonInfo, getPageTag } from './utilities/pageInfo.ts';
import { type ErrorLike, parseErrorEvent, randomDigits } from './utilities/toErrorInfo.ts';

export type Fields = Record<string, unknown>;
export type LogType = keyof typeof logMap;

export type TracePlugin<Options = unknown> = (client: TraceClient, options: Options) => unknown;

export interface TraceConfig {
  /** The application's id at the monitoring service. */
  pid: string;
  /** Takes each finished record. */
  transport: (record: Fields) => void;
  uid?: string | undefined;
  pvId?: string;
  sid?: string;
  username?: string;
  env?: string;
  version?: string;
  grey?: unknown;
  ignoredQueries?: readonly string[];
  getUrl?: () => string;
  /** The share of records to keep. */
  sampling?: number;
  enableSend?: boolean;
  /** Records wait until these entries of the configuration are set. */
  requiredFields?: readonly string[];
  // biome-ignore lint/suspicious/noExplicitAny: each plug-in has options of its own.
  plugins?: readonly (readonly [plugin: TracePlugin<any>, options: unknown])[];
  [dimension: `c${number}`]: unknown;
}

/** The parameters of a request's record. */
export interface ApiParameters extends Fields {
  api?: string;
  /** Stands in for `api`. */
  url?: string;
  success?: boolean;
  time?: number;
}

type Operation = (...args: never[]) => unknown;
type Hook = (...args: unknown[]) => unknown;
type Hooked<T extends Operation> = T & { beforeHooks: Hook[]; afterHooks: Hook[] };
type Command = readonly [operation: string, ...args: unknown[]];

export type TraceClient = ReturnType<typeof createTraceClient>;

const waitingLimit = 500;
const referenceTime = Date.now();
const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

/** Entries of the second record win, unless they are absent. */
export function shadowMerge(first: Fields, second: Fields): Fields {
  const merged = { ...first };
  for (const key in second) if (second[key] !== undefined) merged[key] = second[key];
  return merged;
}

/** The page's position tag. */
export function getZptAB(): { a?: string; b?: string } {
  return getPageTag();
}

/** These serve the others, or hold no operation of the client. */
const unwrapped: ReadonlySet<string> = new Set([
  'executeHooks',
  'wrapperHooksFunc',
  'before',
  'after',
  'install',
]);

/**
 * Creates a client that turns what happens into flat records and hands them to its transport. Its
 * operations call each other through the client, so that hooks see internal calls too.
 */
export function createTraceClient(initialConfig: TraceConfig) {
  /** Searching the document for it again would be most of a record's cost. */
  let positionTag: ReturnType<typeof getZptAB> | undefined;
  const generated: Partial<Record<'pv' | 's' | 'u', string>> = {};
  const generateId = (kind: keyof typeof generated) => {
    generated[kind] ??= randomDigits(32);
    return generated[kind];
  };

  const client = {
    config: initialConfig,
    queue: [] as Fields[],
    requiredFieldQueue: [] as Fields[],
    /** Commands from before the client was ready: one, or an array of them. */
    pipe: undefined as unknown[] | undefined,
    pluginsToUninstall: [] as unknown[],

    log(item: Fields): void {
      const { sampling, enableSend } = client.config;
      if (!isRecord(item)) console.warn('data类型需要object');
      if (!isRecord(item) || enableSend === false) return;
      const rate = typeof item.sampling === 'number' ? item.sampling : Number(sampling) || 1;
      if (Math.random() > rate || rate <= 0) return;
      const times = rate > 0 && rate < 1 ? Math.trunc(1 / rate) : 1;
      client.queue.push({ ...item, sampling: rate, times });
      client.sendAll();
    },

    /** Never fails. Failed requests are never sampled away. */
    logApi(parameters: ApiParameters): void {
      try {
        parameters.api ||= parameters.url;
        const item = client.transformLogParam('api', parameters);
        item.p2 ??= parameters.success;
        item.p10 ??= 'xhr';
        if (item.p2 === false) Object.assign(item, { sampling: 1, times: 1 });
        client.log(item);
      } catch (error) {
        console.warn('[PEXTRA WARN]', error);
      }
    },

    logError(error: ErrorLike): void {
      const { msg, ...info } = parseErrorEvent(error);
      client.log({ ...client.transformLogParam('error', info), message: msg });
    },

    /** Takes a record in column form: `p1`, `message`, `c1` to `c10`. */
    logCustom(point: Fields): void {
      client.log({ type: 'custom', ...point });
    },

    /** The fields of a log type go to its columns; the others keep their names. */
    transformLogParam(type: LogType, parameters: Fields): Fields {
      const columns: Record<string, string> = logMap[type];
      const item: Fields = { type };
      for (const key in parameters) item[columns[key] ?? key] = parameters[key];
      return item;
    },

    processSendData(item: Fields): Fields {
      const { config } = client;
      positionTag ??= getZptAB();
      const { a, b } = positionTag;
      const record: Fields = {
        ...getCommonInfo(config.ignoredQueries, config),
        ...client.getExtInfo(config.ignoredQueries, config),
        pid: config.pid,
        ua: (globalThis as { navigator?: { userAgent?: string } }).navigator?.userAgent ?? '',
        uid: config.uid || client.generateUid(),
        username: config.username ?? '',
        zpt_a: a,
        zpt_b: b,
        pv_id: config.pvId || client.generatePvId(),
        sid: config.sid || client.generateSid(),
        env: config.env || 'prod',
        version: config.version,
        grey: config.grey,
        delay: Math.round((Date.now() - referenceTime) / 10) / 100,
      };
      for (const key in config) {
        if (/^c[1-9]0?$/.test(key)) record[key] = config[key as `c${number}`];
      }
      Object.assign(record, item);
      for (const key in record) record[key] ??= '';
      return record;
    },

    /** Sends what is queued, the newest first. One broken item never holds back the others. */
    sendAll(): void {
      // Taken first, since a hook may log again.
      for (const item of client.queue.splice(0).reverse()) {
        try {
          const record = client.processSendData(item);
          const merged = { ...item, ...client.filterRequiredFields({ ...client.config }) };
          if (client.checkRequiredFields(merged)) client.send(record);
          else if (client.requiredFieldQueue.length < waitingLimit)
            client.requiredFieldQueue.push(merged);
        } catch (error) {
          console.warn('[PEXTRA WARN]', error);
        }
      }
    },

    /** Sends the waiting items that the values complete; without values, all of them. */
    sendRequiredFields(values?: Fields): void {
      for (const item of client.requiredFieldQueue.splice(0).reverse()) {
        const merged = values ? { ...item, ...client.filterRequiredFields(values) } : item;
        if (values && !client.checkRequiredFields(merged)) {
          client.requiredFieldQueue.unshift(item);
          continue;
        }
        try {
          client.send(client.processSendData(merged));
        } catch (error) {
          console.warn('[PEXTRA WARN]', error);
        }
      }
    },

    send(record: Fields): void {
      client.config.transport(record);
    },

    setConfig(change: Partial<TraceConfig>): void {
      Object.assign(client.config, change);
      if (client.requiredFieldQueue.length > 0) client.sendRequiredFields({ ...client.config });
    },

    filterRequiredFields(record: Fields): Fields {
      const names = client.config.requiredFields ?? [];
      const present = names.filter((name) => record[name] !== undefined && record[name] !== '');
      return Object.fromEntries(present.map((name) => [name, record[name]]));
    },

    checkRequiredFields(record: Fields): boolean {
      const names = client.config.requiredFields ?? [];
      return Object.keys(client.filterRequiredFields(record)).length === names.length;
    },

    generatePvId: () => generateId('pv'),
    generateSid: () => generateId('s'),
    generateUid: () => generateId('u'),

    /** For builds that know more about their host. */
    getExtInfo: (_ignoredKeys: readonly string[] | undefined, _config: TraceConfig): Fields => ({}),

    executeHooks(hooks: readonly Hook[], ...args: unknown[]): unknown {
      let result: unknown;
      for (const hook of hooks) result = hook(...args) ?? result;
      return result;
    },

    /** The same operation with hooks. It gets the result of those before it as a last argument. */
    wrapperHooksFunc<T extends Operation>(operation: T): Hooked<T> {
      const hooks = { beforeHooks: [] as Hook[], afterHooks: [] as Hook[] };
      const wrapped = (...args: unknown[]) => {
        const before = client.executeHooks(hooks.beforeHooks, ...args);
        const value = (operation as unknown as Hook)(...args, before);
        client.executeHooks(hooks.afterHooks, ...args, value);
        return value;
      };
      return Object.assign(wrapped as unknown as T, hooks);
    },

    before: (name: string, hook: Hook) => addHook(name, 'beforeHooks', hook),
    after: (name: string, hook: Hook) => addHook(name, 'afterHooks', hook),

    addPlugin: (plugin: TracePlugin, options: unknown): unknown => plugin(client, options),

    install(): void {
      for (const [name, member] of Object.entries(client)) {
        if (typeof member === 'function' && !unwrapped.has(name)) wrap(name);
      }
      client.pluginsToUninstall = (client.config.plugins ?? []).map(([plugin, options]) =>
        client.addPlugin(plugin, options),
      );
      if (client.pipe?.length) client.sendPipe();
    },

    uninstall(): void {
      const remove = (entry: unknown): void => {
        if (Array.isArray(entry)) entry.forEach(remove);
        if (typeof entry !== 'function') return;
        try {
          entry(client);
        } catch (error) {
          console.warn('[PEXTRA WARN]SDK卸载错误', error);
        }
      };
      remove(client.pluginsToUninstall);
      client.pluginsToUninstall = [];
    },

    /** Runs the commands from before the client was ready. */
    sendPipe(): void {
      const { pipe } = client;
      if (!Array.isArray(pipe)) return;
      const run = ([name, ...args]: Command) => {
        const operation = operations[name];
        if (typeof operation === 'function') (operation as Hook)(...args);
      };
      try {
        if (typeof pipe[0] === 'string') run([pipe.shift() as string, ...pipe]);
        else while (pipe.length > 0) run(pipe.shift() as Command);
      } catch (error) {
        console.warn('[PEXTRA WARN]sendPipe错误：', error);
      }
    },
  };
  const operations = client as unknown as Record<string, unknown>;

  function wrap(name: string): Hooked<Operation> {
    const operation = operations[name] as Operation | Hooked<Operation>;
    if ('beforeHooks' in operation) return operation;
    const wrapped = client.wrapperHooksFunc(operation);
    operations[name] = wrapped;
    return wrapped;
  }

  function addHook(name: string, list: 'beforeHooks' | 'afterHooks', hook: Hook): void {
    if (typeof operations[name] === 'function') wrap(name)[list].push(hook);
  }

  return client;
}
