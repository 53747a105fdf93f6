/*
 * Tests the main process's tracker against local TCP servers, with a mock in place of the HTTP
 * request. Before it posts, the tracker only checks that the endpoint accepts a connection, so a
 * server that drops each socket is enough. Delivery is asynchronous, which is why the expectations
 * poll.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createOrvikInstance } from './createOrvikInstance.ts';
import { getDeviceAddress } from './getDeviceAddress.ts';
import { ORVIK } from './ORVIK.ts';

/**
 * Port 0 lets the system choose a free port; the result holds the one it chose.
 */
async function listen(port = 0) {
  const server = createServer((socket) => socket.destroy()).listen(port, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address();
  return { server, port: typeof address === 'object' ? (address?.port ?? 0) : 0 };
}

it('keeps batches while the endpoint is away, and sends each once when it is back', async () => {
  // Opening and closing a server finds a port where nothing listens, which `back` can later take
  // over.
  const { server, port } = await listen();
  server.close();
  await once(server, 'close');
  const url = `http://127.0.0.1:${port}/events`;
  const post = vi.fn(async (_url: string, _body: string) => undefined);
  const tracker = new ORVIK({ endpoint: url, endpoint_url: url }, post);
  for (const text of ['1', '2', '3']) tracker.send(text);
  await expect.poll(() => tracker._offlineQueue.length).toBe(3);
  expect(post).not.toHaveBeenCalled();

  const back = await listen(port);
  // The first batch that gets through sends the three waiting ones again, which makes four posts.
  // The space and the percent sign show the encoding.
  tracker.send('4 %');
  await expect.poll(() => post.mock.calls.length).toBe(4);
  const sent = post.mock.calls.map(([, body]) => JSON.parse(body));
  expect(sent).toContainEqual({ gokey: '4%20%25', gmkey: 'EXP' });
  expect(new Set(sent.map(({ gokey }) => gokey)).size).toBe(4);

  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // The endpoint was reached but the request failed: such a batch is reported and dropped, not
  // queued again.
  post.mockRejectedValueOnce(new Error('500'));
  tracker.send('5');
  await expect.poll(() => warn.mock.calls).toEqual([['[ORVIK] send fail', expect.any(Error)]]);
  warn.mockRestore();
  expect(tracker._offlineQueue).toEqual([]);

  // The process ends.
  tracker.keep(['of a page']);
  tracker.send('6');
  tracker.setConfig('pid', 'p');
  tracker.log('event', { n: 7 });
  // "6" is still waiting for its connection check, and the event for its batch. `dispose` flushes
  // the event into the queue and lists unchecked batches last, hence the order below.
  const left = tracker.dispose();
  expect(left).toEqual(['of a page', expect.stringContaining('n=7'), '6']);
  new ORVIK({ endpoint: url, endpoint_url: url }, post, left).send('8');
  // Five posts came before; "8" and the three batches left over make nine.
  await expect.poll(() => post.mock.calls.length).toBe(9);
  back.server.close();
});

// The queue drops its oldest entry only when it already holds more than 500, so it settles at 501:
// "99" to "599". "nowhere" doesn't parse as a URL, so no socket is opened.
it('keeps the newest 501 batches', async () => {
  const tracker = new ORVIK({ endpoint: 'nowhere' }, async () => undefined);
  for (let n = 0; n < 600; n++) tracker.send(`${n}`);
  await expect.poll(() => tracker._offlineQueue.at(-1)).toBe('599');
  expect(tracker._offlineQueue).toHaveLength(501);
});

it('waits for the user unless nothing is required', async () => {
  const { server, port } = await listen();
  // Only these two are faked, so timeouts run on demand while sockets connect as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const post = vi.fn(async () => undefined);
  const options = { pid: 'p', userType: '101', env: 'prod', debug: false, post } as const;
  const endpointUrl = `http://127.0.0.1:${port}/events`;
  const waiting = createOrvikInstance({ ...options, endpointUrl });
  waiting.sendEvent('early');
  createOrvikInstance({ ...options, endpointUrl, requiredFields: [] }).sendEvent('at once');
  vi.runAllTimers();
  await expect.poll(() => post.mock.calls.length).toBe(1);
  // `uid` is the field required by default, so setting it releases "early".
  waiting.updateUserId('ann@a.example');
  vi.runAllTimers();
  await expect.poll(() => post.mock.calls.length).toBe(2);
  server.close();
});

it('finds the first real device address', () => {
  // Only `mac` is read, so the cast spares the other fields.
  const at = (mac: string) => [{ mac }] as never;
  expect(getDeviceAddress({ lo: at('00:00:00:00:00:00') })).toBe('00:00:00:00:00:00');
  expect(getDeviceAddress({ lo: at('0-0-0-0-0-0'), eth0: at('02:42:ac:11:00:02') })).toBe(
    '02:42:ac:11:00:02',
  );
});
