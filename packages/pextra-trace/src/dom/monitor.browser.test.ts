/*
 * Tests how errors raised by extensions are told apart, and which records a page's monitor sends.
 * The second test passes a transport that appends each record to an array, so types and order can
 * be compared directly. It takes the rejection handler from a spy on `addEventListener`, which
 * must be in place before the monitor is created.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { Fields } from '../createTraceClient.ts';
import { initPextraMonitor } from './initPextraMonitor.ts';
import { isExtensionError } from './isExtensionError.ts';

/**
 * Replaces the engine's own stack, so that the test decides which frame comes first.
 */
const withStack = (...frames: string[]) =>
  Object.assign(new Error('no'), { stack: ['Error: no', ...frames].join('\n') });
const rejectionOf = (reason: unknown) =>
  new PromiseRejectionEvent('unhandledrejection', { promise: Promise.resolve(), reason });
const extension = 'chrome-extension://abc/content.js:1:2';

// A filename decides before any stack does, hence false for `/a.js` in spite of the extension's
// frame. Without one, the topmost frame counts alone, and a reason that is no `Error` gives false.
it.each([
  [new ErrorEvent('error', { filename: 'chrome-extension://abc/a.js' }), true],
  [new ErrorEvent('error', { filename: '/a.js', error: withStack(`  at ${extension}`) }), false],
  [rejectionOf(withStack(`  at f (${extension})`, '  at https://a.example/b.js:1:2')), true],
  [rejectionOf(withStack('  at https://a.example/b.js:1:2', `  at ${extension}`)), false],
  [rejectionOf(`at ${extension}`), false],
])('tells the errors of extensions apart (%#)', (event, expected) => {
  expect(isExtensionError(event)).toBe(expected);
});

it('reports the page and its errors, each once', () => {
  const sent: Fields[] = [];
  const transport = (record: Fields) => void sent.push(record);
  const beforeSend = vi.fn();
  const listeners = vi.spyOn(window, 'addEventListener');
  const client = initPextraMonitor({ pid: 'p', version: '1', transport, beforeSend });
  onTestFinished(client.uninstall);
  expect(sent.map(({ type }) => type)).toEqual(['event', 'perf']);
  // Called directly: the test runner would report a dispatched event as a failure.
  const [, handle] = listeners.mock.calls.find(([type]) => type === 'unhandledrejection') ?? [];
  if (typeof handle !== 'function') throw new Error('Nobody listens.');
  const error = withStack('  at f (https://a.example/b.js:1:2)');
  // The same error has the same stack text, so the second call falls within the minute in which a
  // text is not repeated.
  for (const reason of [error, error]) handle(rejectionOf(reason));
  expect(sent.filter(({ type }) => type === 'error')).toMatchObject([
    { message: 'no', p2: '1', p3: '2', p5: 'PromiseRejectionEvent' },
  ]);
  // The hook is added after `install`, so the page view and the load times, sent during it, have
  // not passed through it.
  expect(beforeSend).toHaveBeenCalledTimes(1);

  const silent = initPextraMonitor({ pid: 'p', version: '1', transport, autoCollect: false });
  silent.logCustom({ p1: 'told' });
  expect(sent.at(-1)).toMatchObject({ p1: 'told' });
});
