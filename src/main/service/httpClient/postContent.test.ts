import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { expect, it, onTestFinished, vi } from 'vitest';
import { startTransfers } from '../../host/index.ts';
import { postContent } from './index.ts';

const file = Buffer.alloc(30 * 2 ** 20, 'harbour ');

async function startServer(listener: RequestListener): Promise<string> {
  const server = createServer(listener).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close().closeAllConnections());
  await once(server, 'listening');
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/upload`;
}

/** Posts the file as a page does, which this process passes on to the server. */
async function upload(url: string, { signal }: { signal?: AbortSignal } = {}) {
  const transfers = await startTransfers(join(tmpdir(), 'missing-folder/transfer.json'));
  const onProgress = vi.fn<(sentBytes: number) => void>();
  const place = transfers.receive(({ content, size, signal }) => {
    const chunks = content.iterator({ destroyOnReturn: false });
    return postContent(
      { url, headers: { 'x-of': 'page' } },
      { chunks, size },
      { onProgress, signal },
    );
  });
  const response = await fetch(place, { method: 'POST', body: file, signal });
  return { onProgress, status: response.status, text: await response.text() };
}

it('passes a file on while it arrives', async () => {
  const received = Promise.withResolvers<{ request: IncomingMessage; body: Buffer }>();
  const url = await startServer(async (request, response) => {
    received.resolve({ request, body: await buffer(request) });
    response.end('l=place');
  });
  const { onProgress, ...response } = await upload(url);
  expect(response).toEqual({ status: 200, text: 'l=place' });
  const { request, body } = await received.promise;
  expect(request.headers).toMatchObject({ 'x-of': 'page', 'content-length': `${file.length}` });
  expect(body.equals(file)).toBe(true);
  expect(onProgress.mock.calls.length).toBeGreaterThan(10);
  expect(onProgress).toHaveBeenLastCalledWith(file.length);
});

it('returns the refusal of a server that has not read the whole file', async () => {
  const url = await startServer((request, response) => {
    response.writeHead(413).end('msg=large');
    request.resume();
  });
  expect(await upload(url)).toMatchObject({ status: 413, text: 'msg=large' });
});

it('fails with its server, and leaves the server when the page cancels', async () => {
  await expect(upload(await startServer((request) => request.destroy()))).rejects.toThrow();
  await expect(upload('http://127.0.0.1:9/')).rejects.toThrow();

  const page = new AbortController();
  const left = Promise.withResolvers<void>();
  const url = await startServer((request) => {
    page.abort();
    request.on('error', () => left.resolve()).resume();
  });
  await expect(upload(url, { signal: page.signal })).rejects.toThrow();
  await left.promise;
});
