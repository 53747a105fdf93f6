import * as http from 'node:http';
import * as https from 'node:https';
import type { Socket } from 'node:net';
import { networkInterfaces } from 'node:os';
import { promisify } from 'node:util';
import { constants, gunzip, type ZlibOptions } from 'node:zlib';
import type { HttpFetch, HttpFetchInit, HttpResponseHeaders } from 'corvane-httpclient';
import { redirectStatuses } from '../../utils/redirectStatuses.ts';
import { requestStatus } from './requestStatus.ts';

/** Shorter than servers keep a connection, or a request could meet one that is just being closed. */
const idleTimeoutMs = 4000;
/** Like `fetch`. Without it, a mail that is sent on a dead network takes minutes to fail. */
const connectTimeoutMs = 10_000;
/** How often a server is checked that owes a response in silence, and how long a check may take. */
const checkIntervalMs = 10_000;
const checkTimeoutMs = 5000;

const decoder = new TextDecoder();
const decompress = promisify<Buffer, ZlibOptions, Buffer>(gunzip);
/** Some servers call an empty body compressed, or leave out the end of a compressed one. */
const lenient = { finishFlush: constants.Z_SYNC_FLUSH };

const createAgents = () => ({
  'http:': new http.Agent({ keepAlive: true, timeout: idleTimeoutMs }),
  'https:': new https.Agent({ keepAlive: true, timeout: idleTimeoutMs }),
});

let agents = createAgents();

/** Requests in flight finish on their connections. */
export function replaceAgents(): void {
  const idle = Object.values(agents).flatMap(({ freeSockets }) => Object.values(freeSockets));
  agents = createAgents();
  for (const socket of idle.flat()) socket?.destroy();
}

interface Exchange {
  response: http.IncomingMessage;
  bytes: Buffer;
}

function send(url: URL, init: HttpFetchInit): Promise<Exchange> {
  const { method, headers, body, signal } = init;
  const isSecure = url.protocol === 'https:';
  const type = typeof body === 'string' ? 'text/plain' : 'application/x-www-form-urlencoded';
  const options = {
    agent: agents[isSecure ? 'https:' : 'http:'],
    method,
    headers: {
      accept: '*/*',
      ...(body && { 'content-type': `${type};charset=UTF-8` }),
      ...headers,
      'accept-encoding': 'gzip',
    },
    signal,
    timeout: checkIntervalMs,
  };
  return new Promise((resolve, reject) => {
    let hasResponse = false;
    const request = (isSecure ? https : http).request(url, options, (response) => {
      hasResponse = true;
      const chunks: Buffer[] = [];
      response
        .on('data', (chunk) => chunks.push(chunk))
        .on('end', () => resolve({ response, bytes: Buffer.concat(chunks) }))
        .on('error', fail);
    });
    function fail(cause: NodeJS.ErrnoException) {
      // A kept connection may be closed just as it is used again. One that a cancelled request left
      // behind may never get through, and then nothing was sent.
      const isHarmless =
        cause.syscall === 'connect' || (cause.code === 'ECONNRESET' && method === 'GET');
      if (request.reusedSocket && !hasResponse && isHarmless) resolve(send(url, init));
      else reject(new TypeError('fetch failed', { cause }));
    }
    request.on('error', fail).on('socket', (socket) => {
      limitConnecting(socket, isSecure);
      watchServer(request, socket, url);
    });
    request.end(body?.toString());
  });
}

function limitConnecting(socket: Socket, isSecure: boolean): void {
  if (!socket.connecting) return;
  socket.setKeepAlive(true, checkIntervalMs);
  const timer = setTimeout(() => {
    const details = { code: 'ETIMEDOUT', syscall: 'connect' };
    socket.destroy(Object.assign(new Error('No connection in time'), details));
  }, connectTimeoutMs);
  const stop = () => clearTimeout(timer);
  socket.once(isSecure ? 'secureConnect' : 'connect', stop).once('close', stop);
}

/** False once the computer has left the network over which the connection was made. */
function hasNetworkOf({ localAddress }: Socket): boolean {
  // Link-local addresses end with the name of their interface: "fe80::1%eth0".
  const [connected] = localAddress?.split('%') ?? [];
  const networks = Object.values(networkInterfaces()).flat();
  return !connected || networks.some((network) => network?.address === connected);
}

/**
 * Ends a request that can't get a response any more. A connection that dies tells nobody, and a send
 * would otherwise take minutes to fail. While data moves, however slowly, nothing is checked.
 */
function watchServer(request: http.ClientRequest, socket: Socket, { origin }: URL): void {
  let failedChecks = 0;
  async function check() {
    const isReachable = await requestStatus(origin, AbortSignal.timeout(checkTimeoutMs)).then(
      () => true,
      () => false,
    );
    if (request.destroyed) return;
    failedChecks = isReachable ? 0 : failedChecks + 1;
    if (failedChecks < 2 && hasNetworkOf(socket)) socket.setTimeout(checkIntervalMs);
    else request.destroy(Object.assign(new Error('The connection is dead'), { code: 'ETIMEDOUT' }));
  }
  socket.on('timeout', check);
  request.once('close', () => socket.off('timeout', check));
}

const toHeaders = ({ headersDistinct }: http.IncomingMessage): HttpResponseHeaders => ({
  get: (name) => headersDistinct[name.toLowerCase()]?.join(', ') ?? null,
  getSetCookie: () => headersDistinct['set-cookie'] ?? [],
});

const maxRedirects = 20;

/**
 * What `fetch` sends to the target of a redirect: another origin gets no credentials. It gets no mail
 * either, and nothing leads from an encrypted connection to one that isn't.
 */
function getRedirectedInit(status: number, from: URL, to: URL, init: HttpFetchInit): HttpFetchInit {
  const { method, body, headers = {}, ...others } = init;
  const becomesGet = status === 303 || (status <= 302 && method === 'POST');
  const isDowngrade = from.protocol === 'https:' && to.protocol !== 'https:';
  if (isDowngrade || (from.origin !== to.origin && body && !becomesGet)) {
    throw new TypeError(`The server ${from.origin} redirects to ${to.origin}`);
  }
  const dropped = new Set([
    ...(becomesGet ? ['content-type'] : []),
    ...(from.origin === to.origin ? [] : ['authorization', 'cookie']),
  ]);
  const kept = Object.entries(headers).filter(([name]) => !dropped.has(name.toLowerCase()));
  return {
    ...others,
    ...(becomesGet ? { method: 'GET' } : { method, body }),
    headers: Object.fromEntries(kept),
  };
}

/**
 * Sends requests in half the time of Node's own `fetch`, which also keeps every response in memory
 * until the next full garbage collection: 100 MB during an export. Only uploads are left to it, since
 * its code alone takes megabytes, which Node loads on first use.
 */
export const nodeFetch: HttpFetch = (url, init) => follow(url, init, 0);

async function follow(url: string, init: HttpFetchInit, redirects: number) {
  if (redirects > maxRedirects) throw new TypeError(`${new URL(url).origin} redirects too often`);
  const { body: sent } = init;
  const isText = !sent || typeof sent === 'string' || sent instanceof URLSearchParams;
  const requested = new URL(url);

  function redirect(status: number, location: string): ReturnType<HttpFetch> {
    const target = new URL(location, requested);
    return follow(target.href, getRedirectedInit(status, requested, target, init), redirects + 1);
  }

  if (!isText) {
    const uploaded = await fetch(url, { ...init, redirect: 'manual' });
    const location = redirectStatuses.has(uploaded.status) && uploaded.headers.get('location');
    return location ? redirect(uploaded.status, location) : uploaded;
  }

  const { response, bytes } = await send(requested, init);
  const { statusCode: status = 0, headers: received } = response;
  if (redirectStatuses.has(status) && received.location) return redirect(status, received.location);
  const body = received['content-encoding'] === 'gzip' ? await decompress(bytes, lenient) : bytes;
  return {
    ok: status >= 200 && status <= 299,
    status,
    url,
    headers: toHeaders(response),
    text: async () => decoder.decode(body),
    blob: async () => new Blob([new Uint8Array(body)], { type: received['content-type'] }),
    arrayBuffer: async () => new Uint8Array(body).buffer,
  };
}
