import { randomBytes } from 'node:crypto';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { HostMessageEvent, HostWindowMessages } from '../hostTypes.ts';
import { createPageEnd, type ToMain, type ToPage } from './pageEnd.ts';

type Handler = (event: HostMessageEvent, ...args: unknown[]) => unknown;

export interface PageIdentity {
  /** The frame that the window shows; no other is answered. */
  mainFrame: string;
  isApplicationOrigin(origin: string): boolean;
  describeCaller(): HostMessageEvent;
}

/**
 * The main process's end of a window's message channels. A page calls through a function that only
 * its start script gets to see, and the browser itself names the script context of each call: only
 * the main frame of an application page is answered.
 */
export class WindowMessages implements HostWindowMessages {
  readonly #session: DebuggingSession;
  readonly #identity: PageIdentity;
  readonly #handlers = new Map<string, Handler>();
  /** Names that no page can guess, nor find by looking through its globals. */
  readonly #pageEnd = `end${randomBytes(16).toString('hex')}`;
  readonly #binding = `post${randomBytes(16).toString('hex')}`;
  #context: number | undefined;

  constructor(session: DebuggingSession, identity: PageIdentity) {
    this.#session = session;
    this.#identity = identity;
  }

  /** Gives the window's coming pages their end of the channels. */
  async connect(startScript: string): Promise<void> {
    const session = this.#session;
    session.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = context.auxData ?? {};
      if (frameId !== this.#identity.mainFrame || !isDefault) return;
      const isOurs = this.#identity.isApplicationOrigin(context.origin);
      this.#context = isOurs ? context.id : undefined;
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === this.#context) this.#context = undefined;
    });
    session.on('Runtime.executionContextsCleared', () => {
      this.#context = undefined;
    });
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      const isOurPage = executionContextId === this.#context && name === this.#binding;
      if (isOurPage) void this.#answer(JSON.parse(payload));
    });
    await Promise.all([
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: this.#binding }),
      session.send('Page.addScriptToEvaluateOnNewDocument', {
        source: `const ${this.#pageEnd} = (() => {
          const post = globalThis.${this.#binding};
          delete globalThis.${this.#binding};
          if (globalThis.top !== globalThis || !post) return;
          const { messages, receive } = (${createPageEnd})(post);
          (${startScript})(messages);
          return { receive };
        })();`,
      }),
    ]);
  }

  handle(channel: string, handler: Handler): void {
    this.#handlers.set(channel, handler);
  }

  send(channel: string, ...args: unknown[]): void {
    if (this.#context !== undefined) this.#post(this.#context, { channel, args });
  }

  async #answer({ call, channel, args }: ToMain): Promise<void> {
    const context = this.#context;
    const answer = await this.#callHandler(call, channel, args);
    // The page that asked may have made room for another one.
    if (context !== undefined && context === this.#context) this.#post(context, answer);
  }

  async #callHandler(answer: number, channel: string, args: unknown[]): Promise<ToPage> {
    try {
      const handler = this.#handlers.get(channel);
      if (!handler) throw new Error(`Nothing answers the channel ${channel}`);
      return { answer, value: await handler(this.#identity.describeCaller(), ...args) };
    } catch (error) {
      return { answer, error: error instanceof Error ? error.message : String(error) };
    }
  }

  #post(executionContextId: number, message: ToPage): void {
    this.#session
      .send('Runtime.callFunctionOn', {
        functionDeclaration: `(text) => ${this.#pageEnd}.receive(text)`,
        arguments: [{ value: JSON.stringify(message) }],
        executionContextId,
        silent: true,
      })
      // A page that goes while a message is under way does not miss it.
      .catch(() => undefined);
  }
}
