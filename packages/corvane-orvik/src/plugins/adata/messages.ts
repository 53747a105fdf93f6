/** What the analytics tools send to a page. */
export const MessageRequestType = {
  IN_YLM_CONTAINER: 'IN_YLM_CONTAINER',
  START_LOAD_TO_AUTOLOG: 'START_LOAD_TO_AUTOLOG',
  PLUGIN_START: 'PLUGIN_START',
  START_LOAD_TO_AUTOLOG_FROM_PLUGIN: 'START_LOAD_TO_AUTOLOG_FROM_PLUGIN',
} as const;

/** What the page responds. */
export const MessageResponseType = {
  READY_TO_LOAD_BY_AUTOLOG: 'READY_TO_LOAD_BY_AUTOLOG',
  READY_TO_LOAD_BY_AUTOLOG_TO_PLUGIN: 'READY_TO_LOAD_BY_AUTOLOG_TO_PLUGIN',
} as const;

/**
 * Comes from another window, so the script's URL stays `unknown` until `isValidUrl` has checked
 * it.
 */
export interface AdataMessage {
  type: string;
  payload?: { adataScriptUrl?: unknown };
}

export interface Messager {
  /** Without an origin, any window may read the message. */
  send: (message: AdataMessage, origin?: string) => void;
  destroy: () => void;
}

/**
 * A function is called at each send, which suits a window that appears later or is replaced.
 */
type Target = Pick<Window, 'postMessage'> | null | undefined;

export interface MessagerOptions {
  self: Pick<Window, 'addEventListener' | 'removeEventListener'>;
  target: Target | (() => Target);
  /** Whether a message comes from where it should. */
  isExpected: (event: MessageEvent) => boolean;
  onMessage: (message: AdataMessage, event: MessageEvent) => void;
}

/**
 * The flag tells these messages from others that the window receives; `send` adds the same one.
 */
const isAdataMessage = (data: unknown): data is AdataMessage =>
  typeof data === 'object' &&
  data !== null &&
  (data as { _orvik_adata_msg_flag_?: unknown })._orvik_adata_msg_flag_ === 1;

export function initMessager({ self, target, isExpected, onMessage }: MessagerOptions): Messager {
  function receive(event: MessageEvent): void {
    const { data } = event;
    // The sender is checked as the message arrives, but the handler runs in a later task.
    // `destroy` therefore stops new messages, not one that was already accepted.
    if (isAdataMessage(data) && isExpected(event)) setTimeout(() => onMessage(data, event));
  }
  self.addEventListener('message', receive);
  return {
    send(message, origin = '*') {
      const receiver = typeof target === 'function' ? target() : target;
      // Without a receiver the message is dropped silently. The flag comes last so that no field
      // of the message can replace it.
      receiver?.postMessage({ ...message, _orvik_adata_msg_flag_: 1 }, origin);
    },
    destroy: () => self.removeEventListener('message', receive),
  };
}
