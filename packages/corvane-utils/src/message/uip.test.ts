/*
 * Exercises discovery and invocation over two linked in-memory transports with a faked clock. A
 * message sent from one end reaches the listeners of the other before send returns, which is the
 * hardest case for a caller that must be ready for the answer. The tests vary when the callee
 * appears: before the call, after it, or after its time-out.
 */
import { err, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createUIPCallee, createUIPCaller, type UIPMessage, type UIPTransport } from './index.ts';

/** Two ends that hand each other their messages at once. */
function directTransports(): [UIPTransport, UIPTransport, UIPMessage[]] {
  const listeners = [new Set<(message: unknown) => void>(), new Set<(message: unknown) => void>()];
  const sent: UIPMessage[] = [];
  const end = (own: number): UIPTransport => ({
    send: (message) => {
      sent.push(message);
      // With two ends numbered 0 and 1, 1 - own is the opposite one: end 0 delivers to set 1.
      for (const listener of listeners[1 - own] ?? []) listener(message);
    },
    onMessage: (listener) => {
      listeners[own]?.add(listener);
      return () => listeners[own]?.delete(listener);
    },
  });
  return [end(0), end(1), sent];
}

const failure = { code: 'FAILED', reason: 'It failed.' };
const handlers = {
  double: async (payload: unknown) => ok(Number(payload) * 2),
  fail: async () => err(failure),
};

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

it('calls methods even when the responses come at once', async () => {
  const [near, far] = directTransports();
  createUIPCallee(far, { service: 'calculator', handlers });
  const { invoke } = createUIPCaller(near, { service: 'calculator' });
  // The object of handlers inherits toString, so this name shows that the callee looks only at the
  // object's own methods.
  const results = await Promise.all([
    invoke('double', 2),
    invoke('fail'),
    invoke('missing'),
    invoke('toString'),
  ]);
  expect(results.map(({ value }) => value)).toEqual([
    4,
    failure,
    { code: 'HANDLER_NOT_FOUND', reason: 'missing' },
    { code: 'HANDLER_NOT_FOUND', reason: 'toString' },
  ]);
  // A settled call cancels its timer; one left over would be counted here.
  expect(vi.getTimerCount()).toBe(0);
});

it('lets one announcement release all calls that wait', async () => {
  const [near, far, sent] = directTransports();
  const { invoke } = createUIPCaller(near, { service: 'calculator' });
  // No callee listens yet, so both discover messages are lost and the calls share one wait for a
  // ready message.
  const results = Promise.all([invoke('double', 1), invoke('double', 2)]);
  createUIPCallee(far, { service: 'other', handlers }).ready();
  createUIPCallee(far, { service: 'calculator', handlers }).ready();
  expect((await results).map(({ value }) => value)).toEqual([2, 4]);
  // One announcement came from each callee. A third would mean that a call had sent another
  // discover message.
  expect(sent.filter(({ type }) => type === 'ready')).toHaveLength(2);
});

it('times out, and does not run the method later', async () => {
  const [near, far] = directTransports();
  const { invoke } = createUIPCaller(near, { service: 'calculator', timeout: 100 });
  const result = invoke('double', 1);
  vi.advanceTimersByTime(100);
  expect((await result).value).toMatchObject({
    code: 'TIMEOUT',
    reason: expect.stringMatching(
      /^UIP call timeout: method=double, callId=[\w-]{36}, timeout=100ms$/,
    ),
  });

  // The late announcement finds nothing to release: the time-out has removed the call from the
  // pending ones, so no invoke message is sent.
  const double = vi.fn(handlers.double);
  createUIPCallee(far, { service: 'calculator', handlers: { double } }).ready();
  await vi.runAllTimersAsync();
  expect(double).not.toHaveBeenCalled();
});

it('takes no response once it is destroyed', async () => {
  const [near, far] = directTransports();
  const callee = createUIPCallee(far, { service: 'calculator', handlers });
  const caller = createUIPCaller(near, { service: 'calculator' });
  const result = caller.invoke('double', 1);
  // The callee has already announced itself, but invoke resumes only after this synchronous code.
  // By then the call is forgotten and is not sent, though its timer still runs and settles the
  // promise.
  caller.destroy();
  callee.destroy();
  await vi.runAllTimersAsync();
  expect((await result).value).toMatchObject({ code: 'TIMEOUT' });
});
