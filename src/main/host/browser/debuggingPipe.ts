import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  sessionId?: string;
  result?: unknown;
  error?: { message: string };
}

/**
 * Implements the browser's debugging protocol over the two pipes that the browser was started with.
 */
export class DebuggingPipe {
  /** Commands and events of the browser as a whole. */
  readonly browser: DebuggingSession;
  readonly #output: Writable;
  readonly #sessions = new Map<string, DebuggingSession>();

  constructor(input: Readable, output: Writable) {
    this.#output = output;
    this.browser = new DebuggingSession((text) => output.write(text));
    // A write can meet a browser that has just ended; the input's end tells the same.
    output.on('error', () => this.#close());
    input.on('close', () => this.#close());
    let parts: Buffer[] = [];
    input.on('data', (data: Buffer) => {
      let start = 0;
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
        parts.push(data.subarray(start, end));
        this.#receive(JSON.parse(Buffer.concat(parts).toString()));
        parts = [];
        start = end + 1;
      }
      if (start < data.length) parts.push(data.subarray(start));
    });
  }

  /** The conversation with an attached target. */
  session(id: string): DebuggingSession {
    let session = this.#sessions.get(id);
    if (!session) {
      session = new DebuggingSession((text) => this.#output.write(text), id);
      this.#sessions.set(id, session);
    }
    return session;
  }

  #receive(message: Message): void {
    const session = message.sessionId ? this.#sessions.get(message.sessionId) : this.browser;
    session?.receive(message);
    if (message.method === 'Target.detachedFromTarget') {
      const { sessionId } = message.params as Events['Target.detachedFromTarget'][0];
      this.#sessions.get(sessionId)?.close();
      this.#sessions.delete(sessionId);
    }
  }

  #close(): void {
    for (const session of this.#sessions.values()) session.close();
    this.#sessions.clear();
    this.browser.close();
  }
}

interface PendingCall {
  method: string;
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

/** One conversation of the debugging protocol: with the browser, a page, a frame or a worker. */
export class DebuggingSession {
  readonly #write: (text: string) => void;
  readonly #address: string;
  readonly #pending = new Map<number, PendingCall>();
  readonly #listeners = new Map<string, ((params: never) => void)[]>();
  #lastId = 0;
  #isClosed = false;

  constructor(write: (text: string) => void, sessionId?: string) {
    this.#write = write;
    this.#address = sessionId ? `"sessionId":"${sessionId}",` : '';
  }

  send<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']> {
    if (this.#isClosed) return Promise.reject(new TargetGoneError(method));
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      this.#pending.set(id, { method, resolve, reject });
      const values = JSON.stringify(params[0] ?? {});
      this.#write(`{"id":${id},${this.#address}"method":"${method}","params":${values}}\0`);
    });
  }

  on<Name extends keyof Events>(name: Name, listener: (params: Events[Name][0]) => void): void {
    const listeners = this.#listeners.get(name);
    if (listeners) listeners.push(listener);
    else this.#listeners.set(name, [listener]);
  }

  receive({ id, method, params, result, error }: Message): void {
    if (method) {
      for (const listener of this.#listeners.get(method) ?? []) {
        try {
          listener(params as never);
        } catch (error) {
          // Thrown from here, it would take the rest of the received messages with it.
          void Promise.reject(error);
        }
      }
      return;
    }
    const call = this.#pending.get(id ?? 0);
    if (!call) return;
    this.#pending.delete(id ?? 0);
    if (error) call.reject(new Error(`${call.method}: ${error.message}`));
    else call.resolve(result as never);
  }

  /** Ends the conversation; calls under way fail. */
  close(): void {
    this.#isClosed = true;
    for (const { method, reject } of this.#pending.values()) reject(new TargetGoneError(method));
    this.#pending.clear();
  }
}

/** A command met a page, a frame or a browser that has ended, as any of them may at any time. */
class TargetGoneError extends Error {
  constructor(method: string) {
    super(`${method}: its target has gone`);
  }
}
