import { type EitherResult, err, ok } from 'corvane-err-utils';
import type {
  IPCMessageEvent,
  IPCMessageEventTarget,
  IsMessageSourceValid,
} from './ipcEndpoint.ts';
import { isMessagePayload, type MessagePayload } from './messagePayload.ts';
import { PendingCalls } from './pendingCalls.ts';

export interface IPCClient {
  /** Calls a function of the server. One that does not respond in time gives a time-out. */
  call: (func: string, body?: unknown) => Promise<EitherResult<unknown>>;
  destroy: () => void;
}

/**
 * Calls the functions of a post-message server in another window or frame. This client's pages call
 * the main process through `desktop-bridge`.
 */
export function createIPCClient({
  send,
  messageEventTarget,
  isMessageSourceValid,
  timeout = 30_000,
}: {
  /** Posts a request to the server's window. */
  send: (request: MessagePayload) => void;
  /** Where the responses arrive. */
  messageEventTarget: IPCMessageEventTarget;
  isMessageSourceValid: IsMessageSourceValid;
  /** In milliseconds. */
  timeout?: number;
}): IPCClient {
  const pendingCalls = new PendingCalls();

  function onMessage({ data, origin, source }: IPCMessageEvent) {
    if (!source || !isMessageSourceValid({ origin, source })) return;
    if (!isMessagePayload(data) || data.type !== 'response') return;
    pendingCalls.settle(data.id, data.error ? err(data.error) : ok(data.body));
  }
  messageEventTarget.addEventListener('message', onMessage);

  return {
    call(func, body) {
      const id = crypto.randomUUID();
      const reason = `IPC call timeout: func=${func}, id=${id}, timeout=${timeout}ms`;
      const result = pendingCalls.start(id, timeout, reason);
      send({ id, type: 'request', func, body });
      return result;
    },
    destroy: () => messageEventTarget.removeEventListener('message', onMessage),
  };
}
