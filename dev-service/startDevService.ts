import { once } from 'node:events';
import { mkdirSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { Router } from './http/Router.ts';
import { json, type ServiceAnswer, sendAnswer } from './http/ServiceAnswer.ts';
import { readBody, ServiceRequest } from './http/ServiceRequest.ts';
import { serviceInterfaces } from './interfaces/index.ts';

export interface DevServiceOptions {
  /** The port to listen on; any free one when absent. */
  port?: number;
  /** Where the state lasts; it ends with the service when absent. */
  dataDirectory?: string;
}

export interface DevService {
  /** Where the service answers, without a slash at the end. */
  url: string;
  stop(): Promise<void>;
}

const loopback = '127.0.0.1';

/** Starts the mail service's stand-in on loopback. */
export async function startDevService(options: DevServiceOptions = {}): Promise<DevService> {
  const database = openDatabase(options.dataDirectory);
  const server = createServer();
  server.listen(options.port ?? 0, loopback);
  await once(server, 'listening');

  const origin = `http://${loopback}:${(server.address() as AddressInfo).port}`;
  const router = new Router(serviceInterfaces.flatMap((speak) => speak({ origin, database })));
  server.on('request', (request, response) => void serve(router, origin, request, response));

  return {
    url: origin,
    async stop() {
      const closed = once(server, 'close');
      server.close();
      server.closeAllConnections();
      await closed;
      database.close();
    },
  };
}

function openDatabase(dataDirectory: string | undefined): Database.Database {
  if (dataDirectory === undefined) return new Database(':memory:');
  mkdirSync(dataDirectory, { recursive: true });
  const database = new Database(join(dataDirectory, 'service.db'));
  database.pragma('journal_mode = WAL');
  return database;
}

async function serve(
  router: Router,
  origin: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  try {
    await sendAnswer(response, await answer(router, origin, request));
  } catch (error) {
    if (response.destroyed) return;
    console.error(`${request.method} ${request.url?.split('?')[0]} failed:`, error);
    if (response.headersSent) response.destroy();
    else await sendAnswer(response, json({ message: 'The service failed.' }, 500));
  }
}

async function answer(
  router: Router,
  origin: string,
  request: IncomingMessage,
): Promise<ServiceAnswer> {
  const method = request.method ?? 'GET';
  const url = new URL(request.url ?? '/', origin);
  const found = router.find(method, url.pathname);
  const body = await readBody(request);
  if (!found) return json({ message: `Nothing answers ${method} ${url.pathname}.` }, 404);
  const { params } = found;
  return found.route.handle(
    new ServiceRequest({ method, url, headers: request.headers, body, params }),
  );
}
