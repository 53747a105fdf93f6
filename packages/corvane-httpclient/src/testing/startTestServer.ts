import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

/** A request as it reached the test server. */
export interface ReceivedRequest {
  method: string;
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: string;
}

export interface TestReply {
  status?: number;
  headers?: Record<string, string | string[]>;
  /** A record travels as JSON, a text as it is. */
  body?: unknown;
  /** "cut" ends the connection in the middle of the body, "silent" never responds. */
  fault?: 'cut' | 'silent';
}

export interface TestServer {
  url: string;
  /** What arrived so far. */
  requests: ReceivedRequest[];
  /** Replaces the way in which requests are handled. */
  respondWith(reply: TestReplier): void;
  stop(): Promise<void>;
}

export type TestReplier = (request: ReceivedRequest) => TestReply | Promise<TestReply>;

/** Starts an HTTP server on loopback that responds as a test wants it, faults included. */
export async function startTestServer(reply: TestReplier = () => ({})): Promise<TestServer> {
  let current = reply;
  const requests: ReceivedRequest[] = [];
  const server = createServer(async (request, response) => {
    const url = new URL(request.url ?? '/', 'http://test');
    const received = {
      method: request.method ?? '',
      path: url.pathname,
      query: url.searchParams,
      headers: request.headers,
      body: await text(request),
    };
    requests.push(received);
    const { status = 200, headers = {}, body = '', fault } = await current(received);
    if (fault === 'silent') return;
    const bytes = Buffer.from(typeof body === 'string' ? body : JSON.stringify(body));
    if (fault === 'cut') {
      response.writeHead(status, { ...headers, 'content-length': bytes.length + 100 });
      response.write(bytes, () => response.destroy());
      return;
    }
    response.writeHead(status, headers).end(bytes);
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    respondWith(next) {
      current = next;
    },
    async stop() {
      const closed = once(server, 'close');
      server.close();
      server.closeAllConnections();
      await closed;
    },
  };
}
