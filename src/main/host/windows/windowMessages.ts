import { randomBytes } from 'node:crypto';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { LoopbackTransfer } from '../browser/loopbackTransfer.ts';
import type { HostMessageEvent, HostWindowMessages } from '../hostTypes.ts';
import { pack, unpack } from './packet.ts';
import { createPageEnd, type PageEnd, type ToMain, type ToPage } from './pageEnd.ts';

type Handler = (event: HostMessageEvent, ...args: unknown[]) => unknown;

export interface MessageSurroundings {
  session: DebuggingSession;
  transfer: LoopbackTransfer;
  /** The frame that the window shows; no other is handled. */
  mainFrame: string;
  isApplicationOrigin(origin: string): boolean;
  describeCaller(): HostMessageEvent;
}

/** The script context of a page that may call. Its short id is used again by later pages. */
interface PageContext {
  id: number;
  uniqueId: string;
}

/** What the description of an exception holds that the start script has thrown. */
export const startScriptFailure = 'The start script failed: ';

/** Up to this size the debugging pipe is faster than a transfer of its own. */
const largestPost = 64 * 1024;

/**
 * The main process's end of a window's message channels. A page calls through a function that only
 * its start script gets to see, and the browser itself names the script context of each call: only
 * the main frame of an application page is handled.
 */
export class WindowMessages implements HostWindowMessages {
  readonly #surroundings: MessageSurroundings;
  readonly #handlers = new Map<string, Handler>();
  /** Names that no page can guess, nor find by looking through its globals. */
  readonly #pageEnd = `end${randomBytes(16).toString('hex')}`;
  readonly #binding = `post${randomBytes(16).toString('hex')}`;
  #context: PageContext | undefined;

  constructor(surroundings: MessageSurroundings) {
    this.#surroundings = surroundings;
  }

  /** Installs the channels in the window's future pages. */
  async connect(startScript: string): Promise<void> {
    const { session, mainFrame, isApplicationOrigin } = this.#surroundings;
    session.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = context.auxData ?? {};
      if (frameId !== mainFrame || !isDefault) return;
      this.#context = isApplicationOrigin(context.origin) ? context : undefined;
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === this.#context?.id) this.#context = undefined;
    });
    session.on('Runtime.executionContextsCleared', () => {
      this.#context = undefined;
    });
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      const context = this.#context;
      const isOurPage = executionContextId === context?.id && name === this.#binding;
      if (context && isOurPage) this.#receive(payload, context);
    });
    await Promise.all([
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: this.#binding }),
      session.send('Page.addScriptToEvaluateOnNewDocument', {
        // A constant of the page's scripts, unlike a property, is found by its name alone.
        source: `const ${this.#pageEnd} = (() => {
          const post = globalThis.${this.#binding};
          delete globalThis.${this.#binding};
          if (globalThis.top !== globalThis || !post) return;
          const tools = { post, pack: ${pack}, unpack: ${unpack}, largestPost: ${largestPost} };
          const { messages, ...pageEnd } = (${createPageEnd})(tools);
          try {
            (${startScript})(messages);
          } catch (error) {
            // Reported on its own, so that the page can be reached all the same.
            queueMicrotask(() => { throw new Error('${startScriptFailure}' + error); });
          }
          return pageEnd;
        })();`,
      }),
    ]);
  }

  handle(channel: string, handler: Handler): void {
    this.#handlers.set(channel, handler);
  }

  send(channel: string, ...args: unknown[]): void {
    if (this.#context) this.#post(this.#context, { channel, args });
  }

  /** A packet, or the number of one that is too large for this path, with its JSON if that is short. */
  #receive(payload: string, context: PageContext): void {
    if (payload.startsWith('{')) {
      const [json = '', base64 = ''] = payload.split('\n', 2);
      void this.#respond(unpack(json, Buffer.from(base64, 'base64')) as ToMain, context);
      return;
    }
    const [number, shortJson] = payload.split('\n', 2);
    const address = this.#surroundings.transfer.expect((content) => {
      const end = shortJson === undefined ? content.indexOf('\n') : -1;
      const json = shortJson ?? content.toString('utf8', 0, end);
      void this.#respond(unpack(json, content.subarray(end + 1)) as ToMain, context);
    });
    this.#call(context, 'sendTo', Number(number), address);
  }

  async #respond({ call, channel, args }: ToMain, context: PageContext): Promise<void> {
    const response = await this.#callHandler(call, channel, args);
    // The calling page may have been replaced in the meantime.
    if (context !== this.#context) return;
    try {
      this.#post(context, response);
    } catch (error) {
      // What the handler has returned is no plain data. The page would wait for ever.
      this.#post(context, { reply: call, error: describe(error) });
    }
  }

  async #callHandler(reply: number, channel: string, args: unknown[]): Promise<ToPage> {
    try {
      const handler = this.#handlers.get(channel);
      if (!handler) throw new Error(`No handler for the channel ${channel}`);
      return { reply, value: await handler(this.#surroundings.describeCaller(), ...args) };
    } catch (error) {
      return { reply, error: describe(error) };
    }
  }

  #post(context: PageContext, message: ToPage): void {
    const { json, bytes, size } = pack(message);
    if (size <= largestPost) {
      this.#call(context, 'receive', json, Buffer.concat(bytes).toString('base64'));
      return;
    }
    const address = this.#surroundings.transfer.offer([json, '\n', ...bytes]);
    this.#call(context, 'fetchFrom', address, 'reply' in message ? message.reply : undefined);
  }

  #call<Name extends Exclude<keyof PageEnd, 'messages'>>(
    context: PageContext,
    name: Name,
    ...args: Parameters<PageEnd[Name]>
  ): void {
    this.#surroundings.session
      .send('Runtime.callFunctionOn', {
        functionDeclaration: `(...args) => ${this.#pageEnd}.${name}(...args)`,
        arguments: args.map((value) => ({ value })),
        uniqueContextId: context.uniqueId,
        silent: true,
      })
      // A page that goes while a message is under way does not miss it.
      .catch(() => undefined);
  }
}

function describe(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
