/*
 * Tests the window monitor with windows made of event emitters, whose on returns a function that
 * unsubscribes, as the monitor needs. One window exists from the start, one is created later and
 * one only after the stop.
 */
import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import type { HostWindow } from '../host/index.ts';
import type { PextraTrace } from '../service/pextraTrace/index.ts';
import { monitorAllWindows } from './monitorWindow.ts';

function createWindow(id: number) {
  const events = new EventEmitter();
  const on = (name: string, listener: () => void) => {
    events.on(name, listener);
    return () => events.off(name, listener);
  };
  return { events, window: { id, on } as unknown as HostWindow };
}

it('reports the failures of all windows until it is stopped', () => {
  const trace = { logError: vi.fn(), logCustom: vi.fn() };
  const [first, later, last] = [createWindow(1), createWindow(2), createWindow(3)];
  // This one is not monitored: its emitter only carries the host's event for new windows.
  const created = createWindow(0);
  const stop = monitorAllWindows({
    traceApi: trace as unknown as PextraTrace,
    host: {
      listWindows: () => [first.window],
      onWindowCreated: (listener) => created.window.on('created' as never, listener as never),
    },
  });
  created.events.emit('created', later.window);
  first.events.emit('crashed', 'killed', 9);
  expect(trace.logCustom).toHaveBeenCalledWith({ point: 'ProcessKilled', extra: ['9'] });
  later.events.emit('crashed', 'crashed', 11);
  // An aborted load is logged but not reported, so the list expected below has no entry for it.
  later.events.emit('loadFailed', 'ERR_ABORTED', 'https://a.example/');
  later.events.emit('loadFailed', 'ERR_CERT_DATE_INVALID', 'https://a.example/');
  const url = 'https://a.example/';
  const code = 'ERR_CERT_DATE_INVALID';
  // The single certificate failure gives the last two entries, one for the certificate and one for
  // the failed load.
  expect(trace.logError.mock.calls.map(([error]) => error.reason)).toEqual([
    'reason: crashed, exitCode: 11',
    `url: ${url}, error: ${code}`,
    `errCode: ${code}, errDescription: net::${code}, validatedURL:${url}, isMainFrame:true`,
  ]);
  stop();
  created.events.emit('created', last.window);
  for (const { events } of [first, later, last]) events.emit('crashed', 'killed', 9);
  // The one call is the kill from before the stop; the three kills after it add none.
  expect(trace.logCustom).toHaveBeenCalledTimes(1);
});
