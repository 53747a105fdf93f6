/** Who sent a message, and can take a response: a window, a port or a worker. */
export interface IPCMessageSource {
  postMessage(message: unknown, options?: { targetOrigin?: string }): void;
}

export interface IPCMessageEvent {
  readonly data: unknown;
  readonly origin: string;
  readonly source: IPCMessageSource | null;
}

/** Whatever delivers message events, such as a window. */
export interface IPCMessageEventTarget {
  addEventListener(type: 'message', listener: (event: IPCMessageEvent) => void): void;
  removeEventListener(type: 'message', listener: (event: IPCMessageEvent) => void): void;
}

/** Decides whether to listen to a sender. Every page can send messages to every other. */
export type IsMessageSourceValid = (sender: {
  origin: string;
  source: IPCMessageSource;
}) => boolean;
