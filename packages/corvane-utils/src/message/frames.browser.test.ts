/*
 * Runs both message protocols between the test's page and a real iframe, in both directions. The
 * frame's inline script offers shout and leaves a client and a caller on its window, which the
 * tests pick up through openFrame. Each test first calls into the frame, then starts its own
 * server or callee and has the frame call back. Both protocols travel as message events on the
 * same windows.
 */
import { ok } from 'corvane-err-utils';
import { afterEach, expect, it, vi } from 'vitest';
import {
  createIPCClient,
  createIPCServer,
  createUIPCallee,
  createUIPCaller,
  type IPCClient,
  type UIPCaller,
  type UIPTransport,
} from './index.ts';

const isText = (value: unknown): value is string => typeof value === 'string';

/** What the page in the frame offers to the test. */
type FramePage = Window & { client?: IPCClient; caller?: UIPCaller };

/** Opens a page of its own that offers `shout` by both protocols and can call the test's page. */
async function openFrame(): Promise<FramePage> {
  const frame = document.createElement('iframe');
  // The module addresses are made absolute from this file, because a srcdoc document would resolve
  // relative ones against the page that holds it.
  frame.srcdoc = `<script type="module">
    import * as messages from '${new URL('./index.ts', import.meta.url)}';
    import { ok } from '${new URL('../../../corvane-err-utils/src/index.ts', import.meta.url)}';

    const shout = async (text) => ok(text.toUpperCase());
    const isMessageSourceValid = ({ source }) => source === parent;
    const server = messages.createIPCServer({ isMessageSourceValid });
    server.addFunc({ funcName: 'shout', handler: shout, paramTypeGuard: () => true });
    server.addMessageEventTarget(window);

    const send = (message) => parent.postMessage(message, origin);
    const transport = {
      send,
      onMessage: (listener) => addEventListener('message', ({ data }) => listener(data)),
    };
    messages.createUIPCallee(transport, { service: 'frame', handlers: { shout } });
    window.caller = messages.createUIPCaller(transport, { service: 'page' });
    window.client = messages.createIPCClient({ send, messageEventTarget: window, isMessageSourceValid });
  </script>`;
  document.body.append(frame);
  // A module script runs some time after the frame is attached, hence the polling. The script sets
  // client last, so once it exists the server, the callee and the caller are in place too.
  return vi.waitFor(() => {
    const page: FramePage | null = frame.contentWindow;
    if (!page?.client) throw new Error('The frame has not loaded');
    return page;
  });
}

afterEach(() => {
  document.querySelector('iframe')?.remove();
});

it('lets a frame and its page call each other by the post-message protocol', async () => {
  const frame = await openFrame();
  const isMessageSourceValid = ({ source }: { source: unknown }) => source === frame;
  const client = createIPCClient({
    send: (request) => frame.postMessage(request, origin),
    messageEventTarget: window,
    isMessageSourceValid,
  });
  expect((await client.call('shout', 'hello')).value).toBe('HELLO');

  // The client above still listens on this window, but it takes only responses and the server only
  // requests, so neither handles the other's messages.
  const server = createIPCServer({ isMessageSourceValid });
  const handler = async (text: string) => ok(`${text}?`);
  server.addFunc({ funcName: 'ask', handler, paramTypeGuard: isText });
  server.addMessageEventTarget(window);
  expect((await frame.client?.call('ask', 'ready'))?.value).toBe('ready?');
  server.destroy();
  client.destroy();
});

it('lets a frame and its page call each other by discovery and invocation', async () => {
  const frame = await openFrame();
  const transport: UIPTransport = {
    send: (message) => frame.postMessage(message, origin),
    onMessage: (listener) => {
      const onMessage = ({ data, source }: MessageEvent) => source === frame && listener(data);
      addEventListener('message', onMessage);
      return () => removeEventListener('message', onMessage);
    },
  };
  const caller = createUIPCaller(transport, { service: 'frame' });
  expect((await caller.invoke('shout', 'hello')).value).toBe('HELLO');

  const handlers = { echo: async (text: unknown) => ok(`${text}?`) };
  // Caller and callee share one transport. Each drops messages for another service, so results for
  // "frame" and calls to "page" do not mix.
  const callee = createUIPCallee(transport, { service: 'page', handlers });
  expect((await frame.caller?.invoke('echo', 'ready'))?.value).toBe('ready?');
  callee.destroy();
  caller.destroy();
});
