/*
 * Checks the post-message protocol without a browser: the message test, the server's filtering and
 * replies, and the client's time-out. testWindow stands in for a window and hands each posted
 * event to its listeners at once. Server replies land in a mocked postMessage on the event's
 * source, while the client's send does nothing, so that only the clock can end its call.
 */
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, expect, it, vi } from 'vitest';
import {
  createIPCClient,
  createIPCServer,
  type IPCMessageEvent,
  isMessagePayload,
} from './index.ts';

const origin = 'https://firm.example';
const failure = { code: 'FAILED', reason: 'It failed.' };
const isText = (value: unknown): value is string => typeof value === 'string';

/** A window that a test posts messages to. */
function testWindow() {
  const listeners = new Set<(event: IPCMessageEvent) => void>();
  // Without overrides an event has no source, and the server drops such an event because it could
  // not reply.
  const post = (event: Partial<IPCMessageEvent>) => {
    for (const listener of listeners) listener({ data: undefined, origin, source: null, ...event });
  };
  const addEventListener = (_type: string, listener: (event: IPCMessageEvent) => void) =>
    listeners.add(listener);
  const removeEventListener = (_type: string, listener: (event: IPCMessageEvent) => void) =>
    listeners.delete(listener);
  return { post, listeners, addEventListener, removeEventListener };
}

afterEach(() => {
  vi.useRealTimers();
});

// An error may have extra fields but not lack its reason. Null is refused as an error, since only
// undefined counts as having none.
it.each([
  [{ id: '1', type: 'request', func: 'a' }, true],
  [{ id: '1', type: 'response', func: 'a', body: null, error: { ...failure, more: 1 } }, true],
  [{ id: '1', type: 'response', func: 'a', error: { code: 'FAILED' } }, false],
  [{ id: '1', type: 'response', func: 'a', error: null }, false],
  [{ id: 1, type: 'request', func: 'a' }, false],
  [{ id: '1', type: 'event', func: 'a' }, false],
  [null, false],
  ['request', false],
])('knows whether %j is a message', (value, isMessage) => {
  expect(isMessagePayload(value)).toBe(isMessage);
});

it('handles requests from trusted senders', async () => {
  const page = testWindow();
  const postMessage = vi.fn();
  const source = { postMessage };
  const handler = vi.fn(async (text: string) => (text ? ok(text.toUpperCase()) : err(failure)));
  const server = createIPCServer({ isMessageSourceValid: (sender) => sender.origin === origin });
  server.addFunc({ funcName: 'a', handler, paramTypeGuard: isText });
  server.addFunc({ funcName: 'b', handler, paramTypeGuard: isText });
  const leave = server.addMessageEventTarget(page);
  // Adding the same target again gives an unsubscribe function that does nothing. Calling it here
  // must leave the first subscription alone, or the requests below would go unanswered.
  server.addMessageEventTarget(page)();

  const request = { id: '1', type: 'request', func: 'a', body: 'text' };
  // Each of these four events breaks one condition: no source, a foreign origin, the wrong type,
  // and a body that is not text.
  page.post({ data: request });
  page.post({ data: request, source, origin: 'https://other.example' });
  page.post({ data: { ...request, type: 'response' }, source });
  page.post({ data: { ...request, body: 1 }, source });
  // No waiting is needed: the server reaches a handler before its first real pause, so a wrong
  // call would already show.
  expect(handler).not.toHaveBeenCalled();

  page.post({ data: request, source });
  page.post({ data: { ...request, id: '2', body: '' }, source });
  page.post({ data: { ...request, id: '3', func: 'c' }, source });
  await vi.waitFor(() => expect(postMessage).toHaveBeenCalledTimes(3));
  // Replies are looked up by id because their order can differ from that of the requests: an
  // unknown function is answered without waiting for a handler.
  const responses = new Map(postMessage.mock.calls.map(([response]) => [response.id, response]));
  expect(responses.get('1')).toEqual({ id: '1', type: 'response', func: 'a', body: 'TEXT' });
  expect(responses.get('2')).toEqual({ id: '2', type: 'response', func: 'a', error: failure });
  expect(responses.get('3')?.error).toEqual({
    code: GlobalErrCode.POST_MESSAGE_SERVER_FUNC_NOT_EXIST,
    reason: 'function "c" not exist in this ipc server, current function list is [a,b]',
  });
  expect(postMessage.mock.calls[0]?.[1]).toEqual({ targetOrigin: origin });

  leave();
  expect(page.listeners.size).toBe(0);
  server.addMessageEventTarget(page);
  server.destroy();
  expect(page.listeners.size).toBe(0);
});

it('times out a call that gets no response', async () => {
  // The clock must be faked before the call starts its timer; 30,000 ms is the client's default
  // time-out.
  vi.useFakeTimers();
  const page = testWindow();
  const client = createIPCClient({
    send: () => undefined,
    messageEventTarget: page,
    isMessageSourceValid: () => true,
  });
  const call = client.call('a');
  vi.advanceTimersByTime(30_000);
  expect((await call).value).toMatchObject({ code: 'TIMEOUT' });
  client.destroy();
  expect(page.listeners.size).toBe(0);
});
