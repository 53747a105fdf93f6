import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DevServiceControl } from './control/controlOperations.ts';
import { createControl } from './control/createControl.ts';
import { Router } from './http/Router.ts';
import { requestListener } from './http/requestListener.ts';
import { serviceInterfaces } from './interfaces/index.ts';
import { openService } from './openService.ts';
import { fillSample } from './sample/fillSample.ts';
import { clara } from './sample/people.ts';
import { localCertificate } from './state/localCertificate.ts';
import { openState, sealState } from './state/openState.ts';

export interface DevServiceOptions {
  /** The port to listen on; any free one when absent. */
  port?: number;
  /** Where the state lasts; it ends with the service when absent. */
  dataDirectory?: string;
  /** How many generated mails the first mailbox holds besides its sample; for new state only. */
  mails?: number;
}

export interface DevService {
  /** Where the service responds, without a slash at the end. */
  url: string;
  /** The certificate of the push connection; a client trusts it through `NODE_EXTRA_CA_CERTS`. */
  certificateFile: string;
  /** What tests can do to the service while it runs. */
  control: DevServiceControl;
  /** The bearer token for the same operations over HTTP. */
  controlToken: string;
  stop(): Promise<void>;
}

const loopback = '127.0.0.1';
const firstAccount = clara.email;

/** Starts the mail service's stand-in on loopback. */
export async function startDevService(options: DevServiceOptions = {}): Promise<DevService> {
  const directory = options.dataDirectory ?? mkdtempSync(join(tmpdir(), 'dev-service-'));
  const { database, isNew } = openState(directory);
  const { certificateFile, ...identity } = await localCertificate(directory);
  const server = createServer();
  const secureServer = createSecureServer(identity);

  const securePort = await listenAsBefore(secureServer, join(directory, 'push-port'));
  // The last await: otherwise a client that knows the port could connect before the routes exist.
  const port = await listen(server, options.port);
  const context = openService(database, {
    origin: `http://${loopback}:${port}`,
    secureOrigin: `https://${loopback}:${securePort}`,
  });
  const control = createControl(context);
  if (isNew) database.transaction(() => fillSample(context))();
  if (isNew && options.mails) control.fillMailbox({ email: firstAccount, mails: options.mails });
  sealState(database);

  const listener = requestListener(
    new Router(serviceInterfaces.flatMap((getRoutes) => getRoutes(context))),
    context.switches,
  );
  server.on('request', listener);
  secureServer.on('request', listener);

  return {
    url: context.origin,
    certificateFile,
    control,
    controlToken: context.controlToken,
    async stop() {
      await Promise.all([close(server), close(secureServer)]);
      context.outbox.dispose();
      database.close();
      if (!options.dataDirectory) rmSync(directory, { recursive: true });
    },
  };
}

async function listen(server: Server, port = 0): Promise<number> {
  server.listen(port, loopback);
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/** Clients remember where the push connection is, so its port lasts as long as the state. */
async function listenAsBefore(server: Server, portFile: string): Promise<number> {
  const previous = existsSync(portFile) ? Number(readFileSync(portFile, 'utf8')) : 0;
  const port = await listen(server, previous).catch(() => listen(server));
  writeFileSync(portFile, `${port}`);
  return port;
}

async function close(server: Server): Promise<void> {
  const closed = once(server, 'close');
  server.close();
  // Connections that are still in their TLS handshake are unknown to `closeAllConnections`, and a
  // push request that follows the handshake would keep the server open for good.
  server.on('secureConnection', (socket) => socket.destroy());
  server.closeAllConnections();
  await closed;
}
