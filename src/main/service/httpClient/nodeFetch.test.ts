import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import { type AddressInfo, createServer as createTcpServer, Socket } from 'node:net';
import { networkInterfaces } from 'node:os';
import { text } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import type { HttpFetch, HttpFetchInit } from 'corvane-httpclient';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { nodeFetch } from './nodeFetch.ts';

vi.mock('node:os', { spy: true });

const requests: string[] = [];
const getUrl = (path: string, host = '127.0.0.1') =>
  `http://${host}:${(server.address() as AddressInfo).port}${path}`;

const server = createServer(async (request, response) => {
  const { method, url, headers } = request;
  requests.push(`${method} ${url}`);
  const [, status, host] = /^\/moved\/(\d+)\/(.+)/.exec(url ?? '') ?? [];
  if (status) return response.writeHead(Number(status), { location: getUrl('/echo', host) }).end();
  const { 'content-type': type, authorization } = headers;
  const received = { method, type, authorization, body: await text(request), ü: 'ß' };
  response.writeHead(url === '/missing' ? 404 : 200, {
    'content-type': 'application/json',
    'content-encoding': 'gzip',
    'set-cookie': ['a=1', 'b=2'],
  });
  response.end(url === '/empty' ? undefined : gzipSync(JSON.stringify(received)));
});
beforeAll(() => once(server.listen(0, '127.0.0.1'), 'listening'));
afterAll(() => server.close());

it.each<[path: string, init: Partial<HttpFetchInit>]>([
  ['/echo', {}],
  ['/missing', {}],
  ['/empty', {}],
  ['/moved/302/127.0.0.1', {}],
  ['/moved/302/127.0.0.1', { method: 'POST', body: 'sent once' }],
  ['/moved/307/127.0.0.1', { method: 'POST', body: 'sent again' }],
  ['/moved/303/localhost', { method: 'PUT', body: 'x', headers: { Authorization: 'Bearer x' } }],
  ['/echo', { method: 'POST', body: new URLSearchParams({ a: 'ä b' }) }],
  ['/echo', { method: 'POST', body: '{}', headers: { 'Content-Type': 'application/json' } }],
  ['/echo', { method: 'POST', body: 'plain' }],
  ['/echo', { method: 'POST', body: new Blob(['file']) }],
])('exchanges the same as fetch for %s with %j', async (path, init) => {
  async function exchange(send: HttpFetch) {
    requests.length = 0;
    const { signal } = new AbortController();
    const sent = { method: 'GET', credentials: 'omit', signal, ...init } as const;
    const response = await send(getUrl(path), sent);
    const { ok, status, headers } = response;
    const cookies = headers.getSetCookie();
    const body = await response.text();
    return { ok, status, url: response.url, cookies, body, requests: [...requests] };
  }
  expect(await exchange(nodeFetch)).toEqual(await exchange(fetch));
});

it.each(['a mail', new Blob(['a file'])])('sends %j to no other server', async (body) => {
  requests.length = 0;
  const { signal } = new AbortController();
  const sending = nodeFetch(getUrl('/moved/307/localhost'), {
    method: 'POST',
    credentials: 'omit',
    signal,
    body,
  });
  await expect(sending).rejects.toThrow('redirects to http://localhost');
  expect(requests).toHaveLength(1);
});

/** Accepts connections, but never completes their TLS handshake. */
async function startSilentServer() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const server = createTcpServer();
  onTestFinished(() => {
    vi.useRealTimers();
    server.close();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const url = `https://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    server,
    send: ({ signal } = new AbortController()) =>
      nodeFetch(url, { method: 'POST', body: 'a mail', credentials: 'omit', signal }),
  };
}

it('fails when no connection comes about', async () => {
  const { server, send } = await startSilentServer();
  const failure = expect(send()).rejects.toMatchObject({ cause: { code: 'ETIMEDOUT' } });
  await once(server, 'connection');
  vi.advanceTimersByTime(10_000);
  await failure;
});

it('opens another connection where a cancelled request has left one that never comes about', async () => {
  const { server, send } = await startSilentServer();
  const user = new AbortController();
  const cancelled = expect(send(user)).rejects.toThrow();
  user.abort();
  await cancelled;
  const failure = expect(send()).rejects.toMatchObject({ cause: { code: 'ETIMEDOUT' } });
  await once(server, 'connection');
  vi.advanceTimersByTime(10_000);
  await once(server, 'connection');
  vi.advanceTimersByTime(10_000);
  await failure;
});

/** Socket timeouts pass twenty times as fast. The server answers only GET requests by itself. */
async function sendToSlowServer(body: string, readBody = true) {
  const { setTimeout } = Socket.prototype;
  vi.spyOn(Socket.prototype, 'setTimeout').mockImplementation(function (this: Socket, ms, onTime) {
    return setTimeout.call(this, ms / 20, onTime);
  });
  const requests: IncomingMessage[] = [];
  const slow = createServer({ highWaterMark: 1024 }, (request, response) => {
    requests.push(request);
    if (readBody) request.resume();
    if (request.method === 'GET') response.end();
  });
  onTestFinished(() => {
    vi.restoreAllMocks();
    slow.closeAllConnections();
  });
  await once(slow.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(slow.address() as AddressInfo).port}/send`;
  const { signal } = new AbortController();
  const onFailure = vi.fn();
  const sent = nodeFetch(url, { method: 'POST', body, credentials: 'omit', signal });
  const end = sent.catch(onFailure);
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(0));
  return { slow, requests, onFailure, end };
}

it('waits for a slow response, but not for one from a server that is gone', async () => {
  const { slow, requests, onFailure, end } = await sendToSlowServer('a mail');
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(3));
  expect(onFailure).not.toHaveBeenCalled();

  // Its open connection stays, and tells nothing.
  slow.close();
  await end;
  expect(onFailure.mock.lastCall).toMatchObject([{ cause: { code: 'ETIMEDOUT' } }]);
  expect(requests.filter(({ method }) => method === 'POST')).toHaveLength(1);
});

it('lets a large mail pass over a slow network that has no room for a check', async () => {
  const { slow, requests, onFailure, end } = await sendToSlowServer('x'.repeat(3e7), false);
  slow.close();
  const [request] = requests;
  let size = 0;
  while (size < 3e7 && !request?.destroyed) {
    size += request?.read()?.length ?? 0;
    await wait(3);
  }
  expect([size, onFailure.mock.calls]).toEqual([3e7, []]);
  slow.closeAllConnections();
  await end;
});

it('fails a request over a network that the computer has left', async () => {
  const { onFailure, end } = await sendToSlowServer('a mail');
  vi.mocked(networkInterfaces).mockReturnValue({});
  await end;
  expect(onFailure.mock.lastCall).toMatchObject([{ cause: { code: 'ETIMEDOUT' } }]);
});
