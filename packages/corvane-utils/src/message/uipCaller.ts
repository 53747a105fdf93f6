import { type EitherResult, err, ok } from 'corvane-err-utils';
import { PendingCalls } from './pendingCalls.ts';
import { isUIPMessageOf, type UIPTransport } from './uipMessage.ts';

export interface UIPCaller {
  /** Finds the service and calls a method of it, within one time-out for both. */
  invoke: (method: string, payload?: unknown) => Promise<EitherResult<unknown>>;
  destroy: () => void;
}

/**
 * Calls the methods of a service that sits at the other end of a transport. This client's pages
 * call the main process through `desktop-bridge`.
 */
export function createUIPCaller(
  transport: UIPTransport,
  { service, timeout = 30_000 }: { service: string; timeout?: number },
): UIPCaller {
  const pendingCalls = new PendingCalls();
  /** Shared by all calls that wait for the service. */
  let readiness: PromiseWithResolvers<void> | undefined;

  const stopListening = transport.onMessage((message) => {
    if (!isUIPMessageOf(service, message)) return;
    if (message.type === 'ready') {
      readiness?.resolve();
      readiness = undefined;
    } else if (message.type === 'result') {
      pendingCalls.settle(message.callId, message.success ? ok(message.data) : err(message.error));
    }
  });

  return {
    async invoke(method, payload) {
      const callId = crypto.randomUUID();
      const reason = `UIP call timeout: method=${method}, callId=${callId}, timeout=${timeout}ms`;

      // A transport may respond at once, so everything that waits is in place before it sends.
      const result = pendingCalls.start(callId, timeout, reason);
      readiness ??= Promise.withResolvers();
      const { promise: ready } = readiness;
      transport.send({ type: 'discover', service, timestamp: Date.now() });
      await Promise.race([ready, result]);
      if (pendingCalls.isPending(callId)) {
        const timestamp = Date.now();
        transport.send({ type: 'invoke', callId, method, service, payload, timestamp });
      }
      return result;
    },
    destroy() {
      stopListening();
      pendingCalls.forgetAll();
      readiness = undefined;
    },
  };
}
