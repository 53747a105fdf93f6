/*
 * Plays the browser's part for one window: a fake session collects the listeners that `attach`
 * registers, and the test fires them in an order that a busy browser can produce. The names of the
 * commands sent in return show whether each request was served or refused.
 */
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { DebuggingSession } from './debuggingPipe.ts';
import { Interception } from './interception.ts';
import { LoopbackTransfer } from './loopbackTransfer.ts';
import { openTransferPort } from './transferPort.ts';
import { WindowFrames } from './windowFrames.ts';

const missingFile = join(tmpdir(), 'missing-folder/transfer.json');

it("serves a page's scripts also when its window's blank page is reported late", async () => {
  const interception = new Interception(new LoopbackTransfer(await openTransferPort(missingFile)));
  interception.add('app', () => ({ body: 'Hello', contentType: 'text/plain' }));
  const listeners = new Map<string, (event: unknown) => void>();
  const sent: string[] = [];
  const session = {
    on: (name: string, listener: (event: unknown) => void) => listeners.set(name, listener),
    send: async (name: string) => sent.push(name),
  };
  const guard = { mainFrame: 'main', mayLoad: () => true };
  await interception.attach(
    session as unknown as DebuggingSession,
    new WindowFrames('main'),
    guard,
  );

  const request = (resourceType: string, url: string) => {
    const paused = { requestId: url, resourceType, frameId: 'main' };
    listeners.get('Fetch.requestPaused')?.({ ...paused, request: { url, headers: {} } });
  };
  const report = (url: string, unreachableUrl?: string) => {
    const frame = { id: 'main', url, unreachableUrl, securityOrigin: new URL(url).origin };
    listeners.get('Page.frameNavigated')?.({ frame });
  };
  // Attaching sends `Fetch.enable` too, which answers no request.
  const responses = () => sent.filter((name) => name !== 'Fetch.enable');

  // Serving this document already marks the main frame as showing the application, before any
  // report of its navigation.
  request('Document', 'https://app.localhost/page.html');
  // The port makes this origin differ from the application's, so without the check for blank pages
  // this late report would take the mark away and the next script would be refused.
  report('https://app.localhost:1/blank');
  request('Script', 'https://app.localhost/page.js');
  // An error page has a URL of its own; only `unreachableUrl` tells that the blank page is meant.
  report('chrome-error://chromewebdata/', 'https://app.localhost:1/blank');
  request('Script', 'https://app.localhost/other.js');
  await expect.poll(responses).toEqual(Array(3).fill('Fetch.fulfillRequest'));

  // A real page of another origin does clear the mark, so the application's script is now refused.
  report('https://web.example/');
  request('Script', 'https://app.localhost/secret.js');
  await expect.poll(responses).toHaveLength(4);
  expect(responses().at(-1)).toBe('Fetch.failRequest');
});
