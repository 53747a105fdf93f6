import { type EitherResult, err } from 'corvane-err-utils';
import { isUIPMessageOf, type UIPTransport } from './uipMessage.ts';

export type UIPHandlers = Readonly<
  Record<string, (payload: unknown) => Promise<EitherResult<unknown>>>
>;

export interface UIPCallee {
  /** Announces the service unprompted. */
  ready: () => void;
  destroy: () => void;
}

/**
 * Offers a service, a set of methods with names, to callers at the other end of a transport. This
 * client's pages call the main process through `desktop-bridge`.
 */
export function createUIPCallee(
  transport: UIPTransport,
  { service, handlers }: { service: string; handlers: UIPHandlers },
): UIPCallee {
  const ready = () => transport.send({ type: 'ready', service, timestamp: Date.now() });

  async function call(method: string, payload: unknown): Promise<EitherResult<unknown>> {
    const handler = Object.hasOwn(handlers, method) ? handlers[method] : undefined;
    return handler ? handler(payload) : err({ code: 'HANDLER_NOT_FOUND', reason: method });
  }

  const stopListening = transport.onMessage(async (message) => {
    if (!isUIPMessageOf(service, message)) return;
    if (message.type === 'discover') ready();
    if (message.type !== 'invoke') return;
    const result = await call(message.method, message.payload);
    const response = {
      type: 'result',
      callId: message.callId,
      service,
      timestamp: Date.now(),
    } as const;
    transport.send(
      result.isOk()
        ? { ...response, success: true, data: result.value }
        : { ...response, success: false, error: result.value },
    );
  });

  return { ready, destroy: stopListening };
}
