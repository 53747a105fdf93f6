import type { pack as Pack, unpack as Unpack } from './packet.ts';

/** What the main process sends to a page. */
export type ToPage =
  | { reply: number; value?: unknown }
  | { reply: number; error: string }
  | { channel: string; args: unknown[] };

/** What a page sends to the main process. */
export interface ToMain {
  call: number;
  channel: string;
  args: unknown[];
}

interface Call {
  resolve(value: unknown): void;
  reject(reason: unknown): void;
}

/**
 * The page's end of the message channels. It runs in the page, as text, before the page's own
 * scripts: it may use nothing from outside its own body. Small packets pass through `post` and
 * `receive`. For a larger one `post` gets a number and any short JSON, and `sendTo` brings the URL
 * that the rest goes to; `fetchFrom` brings one to get it from. A blob arrives as its bytes, and the
 * browser reads it outside the page's thread.
 */
export function createPageEnd(tools: {
  post(text: string): void;
  pack: typeof Pack;
  unpack: typeof Unpack;
  largestPost: number;
}) {
  const { post, pack, unpack, largestPost } = tools;
  const fetch = globalThis.fetch.bind(globalThis);
  const calls = new Map<number, Call>();
  const addressees = new Map<number, (address: string) => void>();
  const listeners = new Map<string, Set<(...args: unknown[]) => void>>();
  const newline = 10;
  let lastNumber = 0;
  /** Ends with the last push under way; there is none without a large one. */
  let pushes: Promise<void> | undefined;

  /** Also true for the files of a frame, such as those pasted into an editor. */
  const isBlob = (item: unknown): item is Blob =>
    /^\[object (?:Blob|File)\]$/.test(Object.prototype.toString.call(item));

  async function send(message: ToMain): Promise<void> {
    const { json, bytes, size } = pack(message, isBlob);
    if (size > largestPost) {
      const isJsonSmall = json.length <= largestPost;
      const number = ++lastNumber;
      const address = await new Promise<string>((resolve) => {
        addressees.set(number, resolve);
        post(isJsonSmall ? `${number}\n${json}` : `${number}`);
      });
      const parts = isJsonSmall ? bytes : [json, '\n', ...bytes];
      const [only, ...others] = parts;
      // Creating a blob holds up the page while the browser is busy, as it is during an upload. One
      // with a type can't be sent as it is: the browser would request permission first.
      const isPlain = others.length === 0 && !(isBlob(only) && only.type);
      const body = isPlain ? only : new Blob(parts);
      await fetch(address, { method: 'POST', body });
    } else if (bytes.length === 0) post(json);
    else {
      const joined = new Uint8Array(await new Blob(bytes).arrayBuffer());
      post(`${json}\n${joined.toBase64()}`);
    }
  }

  function deliver(message: ToPage): void {
    if ('channel' in message) {
      for (const listener of listeners.get(message.channel) ?? []) {
        // A listener that fails must not keep the message from the others.
        queueMicrotask(() => listener(...message.args));
      }
      return;
    }
    const call = calls.get(message.reply);
    calls.delete(message.reply);
    if ('error' in message) call?.reject(new Error(message.error));
    else call?.resolve(message.value);
  }

  async function fetchPacket(address: string): Promise<void> {
    const response = await fetch(address);
    const content = new Uint8Array(await response.arrayBuffer());
    const end = content.indexOf(newline);
    const json = new TextDecoder().decode(content.subarray(0, end));
    deliver(unpack(json, content.subarray(end + 1)) as ToPage);
  }

  /** Keeps pushes in their order while a large one is being fetched. */
  function queuePush(task: () => void | Promise<void>): void {
    const queue = (pushes ?? Promise.resolve())
      .then(task)
      // A push that is lost must not take the next ones with it.
      .catch((error) =>
        queueMicrotask(() => {
          throw error;
        }),
      )
      .finally(() => {
        if (pushes === queue) pushes = undefined;
      });
    pushes = queue;
  }

  return {
    messages: {
      invoke: (channel: string, ...args: unknown[]) =>
        new Promise((resolve, reject) => {
          const call = ++lastNumber;
          calls.set(call, { resolve, reject });
          send({ call, channel, args }).catch((error) => {
            calls.delete(call);
            reject(error);
          });
        }),
      on(channel: string, listener: (...args: unknown[]) => void) {
        const ofChannel = listeners.get(channel) ?? new Set();
        listeners.set(channel, ofChannel.add(listener));
        return () => ofChannel.delete(listener);
      },
    },

    receive(json: string, base64: string): void {
      const message = unpack(json, Uint8Array.fromBase64(base64)) as ToPage;
      if (pushes && 'channel' in message) queuePush(() => deliver(message));
      else deliver(message);
    },

    sendTo(number: number, address: string): void {
      addressees.get(number)?.(address);
      addressees.delete(number);
    },

    /** The packet is a push, or the response to a call. */
    fetchFrom(address: string, call?: number): void {
      if (call === undefined) queuePush(() => fetchPacket(address));
      else fetchPacket(address).catch((error) => deliver({ reply: call, error: String(error) }));
    },
  };
}

export type PageEnd = ReturnType<typeof createPageEnd>;
