import type { IncomingMessage } from 'node:http';

/** Lets pages of this machine, the client's above all, call the service from their own origin. */
export function crossOriginHeaders(request: IncomingMessage): [string, string][] {
  const { origin } = request.headers;
  if (origin === undefined || !isLocal(origin)) return [];
  return [
    ['access-control-allow-origin', origin],
    ['access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE'],
    ['access-control-allow-headers', request.headers['access-control-request-headers'] ?? '*'],
    ['access-control-allow-private-network', 'true'],
    ['vary', 'origin'],
  ];
}

function isLocal(origin: string): boolean {
  const host = URL.parse(origin)?.hostname;
  return host === '127.0.0.1' || host === 'localhost' || Boolean(host?.endsWith('.localhost'));
}
