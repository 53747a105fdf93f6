interface Call {
  resolve(value: unknown): void;
  reject(reason: Error): void;
}

/** What the main process sends to a page. */
export type ToPage =
  | { answer: number; value?: unknown }
  | { answer: number; error: string }
  | { channel: string; args: unknown[] };

/** What a page sends to the main process. */
export interface ToMain {
  call: number;
  channel: string;
  args: unknown[];
}

/**
 * The page's end of the message channels. It runs in the page, as text, before the page's own
 * scripts: it may use nothing from outside its own body.
 */
export function createPageEnd(post: (text: string) => void) {
  const calls = new Map<number, Call>();
  const listeners = new Map<string, Set<(...args: unknown[]) => void>>();
  let lastCall = 0;

  return {
    messages: {
      invoke: (channel: string, ...args: unknown[]) =>
        new Promise((resolve, reject) => {
          const call = ++lastCall;
          post(JSON.stringify({ call, channel, args } satisfies ToMain));
          calls.set(call, { resolve, reject });
        }),
      on(channel: string, listener: (...args: unknown[]) => void) {
        const ofChannel = listeners.get(channel) ?? new Set();
        listeners.set(channel, ofChannel.add(listener));
        return () => ofChannel.delete(listener);
      },
    },

    receive(text: string) {
      const message: ToPage = JSON.parse(text);
      if ('channel' in message) {
        for (const listener of [...(listeners.get(message.channel) ?? [])]) {
          listener(...message.args);
        }
        return;
      }
      const call = calls.get(message.answer);
      calls.delete(message.answer);
      if ('error' in message) call?.reject(new Error(message.error));
      else call?.resolve(message.value);
    },
  };
}
