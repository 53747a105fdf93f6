import { deserializeResult, type SerializedResult } from 'corvane-err-utils';
import type { ContractKey, RequestParameters, RequestResponse } from 'corvane-request-routes';
import type { BridgeProvider } from 'desktop-bridge';
import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';
import type { DevServiceControl } from '../../../dev-service/index.ts';
import { BRIDGE_NAMESPACE } from '../../../src/common/bridge/index.ts';
import { type BackendMessage, decodeMessage, encodeMessage } from '../common/backendMessages.ts';
import { createBridgeEvents } from '../common/createBridgeEvents.ts';
import { sampleEmail } from '../common/sampleAccounts.ts';
import { unwrap } from '../common/unwrap.ts';

declare module 'vitest/browser' {
  interface BrowserCommands {
    getBackendUrl(): Promise<string>;
  }
}

type RemoteControl = {
  [Name in keyof DevServiceControl]: (
    parameters: Parameters<DevServiceControl[Name]>[0],
  ) => Promise<Awaited<ReturnType<DevServiceControl[Name]>>>;
};

export type TestBackend = Awaited<ReturnType<typeof connectTestBackend>>;

/**
 * Starts a new development service and a main process without windows for the current test, signs
 * the accounts in, and installs the bridge that `norvo` uses.
 */
export async function connectTestBackend({
  accounts = [sampleEmail],
}: {
  accounts?: readonly string[];
} = {}) {
  const events = createBridgeEvents((...subscription) => void call('subscribe', ...subscription));
  const { call, close } = await openConnection(events.emit);
  const overrides = new Map<string, (...args: never[]) => unknown>();
  const calls: { path: string; args: readonly unknown[] }[] = [];

  const provider: BridgeProvider = {
    on: events.on,
    async invoke(namespace, method, args) {
      const path = `${namespace}.${method}`;
      calls.push({ path, args });
      const override = overrides.get(path);
      if (override) return override(...(args as never[]));
      return call('invoke', namespace, method, hasBlob(args) ? await readBlob(args) : args);
    },
  };
  Reflect.set(globalThis, BRIDGE_NAMESPACE, provider);
  onTestFinished(close);
  for (const email of accounts) await call('signIn', email);

  return {
    serviceUrl: String(await call('getServiceUrl')),

    /** The service's controls, as in `control.failNext(…)`. */
    control: new Proxy({} as RemoteControl, {
      get: (_target, name) => (parameters: unknown) => call('control', name, parameters),
    }),
    /** Signs an account in again, as the sign-in window does. */
    signInAgain: async (email: string) => void (await call('signIn', email)),
    stopService: async () => void (await call('stopService')),
    startService: async () => void (await call('startService')),

    /** A directory that is deleted after the test. */
    getUserRootPath: async () => String(await call('getUserRootPath')),

    /** Writes a PST file with plain mails by folder path, and resolves to the file's path. */
    writePstFile: async (name: string, folders: Record<string, object[]>) =>
      String(await call('writePstFile', name, folders)),

    /** Sends a request straight to the service, as another client of that account would. */
    async requestAs<Key extends ContractKey>(
      email: string,
      key: Key,
      parameters: RequestParameters<Key>,
    ) {
      const result = await call('requestAs', email, key, parameters);
      return unwrap(deserializeResult(result as SerializedResult<RequestResponse<Key>>));
    },

    /** Handles a bridge method that needs a real window, such as "shell.openExternal". */
    handle: (path: string, handler: (...args: never[]) => unknown) =>
      void overrides.set(path, handler),
    /** The arguments of each call of a bridge method so far. */
    callsOf: (path: string) => calls.filter((one) => one.path === path).map(({ args }) => args),
    /** Pushes a bridge event to the page. */
    emit: events.emit,
  };
}

type BlobCall = readonly [{ param: { data: Blob } }];

function hasBlob(args: readonly unknown[]): args is BlobCall {
  const [call] = args as readonly [Partial<BlobCall[0]>?];
  return call?.param?.data instanceof Blob;
}

/** The real bridge delivers the block of an upload as bytes, too. */
async function readBlob([call]: BlobCall) {
  return [{ ...call, param: { ...call.param, data: await call.param.data.bytes() } }];
}

async function openConnection(
  push: (namespace: string, eventName: string, ...args: unknown[]) => void,
) {
  const socket = new WebSocket(await commands.getBackendUrl());
  const pending = new Map<number, PromiseWithResolvers<unknown>>();
  let lastId = 0;
  let isClosed = false;

  socket.onmessage = ({ data }) => {
    const message = decodeMessage<BackendMessage>(data);
    if ('push' in message) return isClosed ? undefined : push(...message.push);
    const waiting = pending.get(message.id);
    pending.delete(message.id);
    if ('error' in message) waiting?.reject(new Error(message.error));
    else waiting?.resolve(message.value);
  };
  await new Promise((resolve, reject) => {
    socket.onopen = resolve;
    socket.onerror = () => reject(new Error('No connection to the test backend'));
  });

  function send(method: string, args: unknown[]): Promise<unknown> {
    const response = Promise.withResolvers<unknown>();
    pending.set(++lastId, response);
    socket.send(encodeMessage({ id: lastId, method, args }));
    return response.promise;
  }

  return {
    // Like those of a closed window, the calls of a finished test never settle.
    call: (method: string, ...args: unknown[]) =>
      isClosed ? Promise.withResolvers<unknown>().promise : send(method, args),
    async close() {
      isClosed = true;
      pending.clear();
      await send('stop', []);
      socket.close();
    },
  };
}
