import { type EitherResult, GlobalErrCode } from 'corvane-err-utils';
import type {
  IPCMessageEvent,
  IPCMessageEventTarget,
  IPCMessageSource,
  IsMessageSourceValid,
} from './ipcEndpoint.ts';
import { isMessagePayload, type MessagePayload } from './messagePayload.ts';

export interface IPCFunction<Param> {
  funcName: string;
  handler: (param: Param) => Promise<EitherResult<unknown>>;
  /** A request whose parameter fails this test gets no response. */
  paramTypeGuard: (param: unknown) => param is Param;
}

export interface IPCServer {
  addFunc: <Param>(func: IPCFunction<Param>) => void;
  removeFunc: (funcName: string) => void;
  /** Starts to handle requests that arrive there; returns an unsubscribe function. */
  addMessageEventTarget: (target: IPCMessageEventTarget) => () => void;
  destroy: () => void;
}

/**
 * Handles requests that other windows or frames post, by functions with names. This client's pages
 * call the main process through `desktop-bridge`.
 */
export function createIPCServer({
  isMessageSourceValid,
}: {
  isMessageSourceValid: IsMessageSourceValid;
}): IPCServer {
  /** Each returns nothing when the parameter is not what it takes. */
  const funcs = new Map<string, (param: unknown) => Promise<EitherResult<unknown>> | undefined>();
  const targets = new Set<IPCMessageEventTarget>();

  async function call({
    func,
    body,
  }: MessagePayload): Promise<Partial<MessagePayload> | undefined> {
    const handle = funcs.get(func);
    if (!handle) {
      const reason = `function "${func}" not exist in this ipc server, current function list is [${[...funcs.keys()]}]`;
      return { error: { code: GlobalErrCode.POST_MESSAGE_SERVER_FUNC_NOT_EXIST, reason } };
    }
    const result = await handle(body);
    return result && (result.isErr() ? { error: result.value } : { body: result.value });
  }

  async function onMessage({ data, origin, source }: IPCMessageEvent) {
    if (!source || !isMessageSourceValid({ origin, source })) return;
    if (!isMessagePayload(data) || data.type !== 'request') return;
    const response = await call(data);
    if (!response) return;
    const { id, func } = data;
    reply(source, origin, { id, type: 'response', func, ...response });
  }

  function removeTarget(target: IPCMessageEventTarget) {
    if (targets.delete(target)) target.removeEventListener('message', onMessage);
  }

  return {
    addFunc: ({ funcName, handler, paramTypeGuard }) => {
      funcs.set(funcName, (param) => (paramTypeGuard(param) ? handler(param) : undefined));
    },
    removeFunc: (funcName) => {
      funcs.delete(funcName);
    },
    addMessageEventTarget: (target) => {
      if (targets.has(target)) return () => undefined;
      targets.add(target);
      target.addEventListener('message', onMessage);
      return () => removeTarget(target);
    },
    destroy: () => {
      funcs.clear();
      for (const target of targets) removeTarget(target);
    },
  };
}

/**
 * Sends a response to the page that sent the request, and to no other that its window shows
 * meanwhile.
 */
function reply(source: IPCMessageSource, origin: string, response: MessagePayload) {
  // A sandboxed page has the origin "null", which cannot be named as a target.
  source.postMessage(response, { targetOrigin: origin === 'null' ? '*' : origin });
}
