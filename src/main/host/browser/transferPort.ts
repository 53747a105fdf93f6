import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer, type Server } from 'node:net';

/** Where the URLs of transfers begin, at this start and the next. */
interface Place {
  port: number;
  /** Nobody can guess a URL without it. */
  key: string;
}

/** A port of this machine that is held for `LoopbackTransfer`, which handles its connections. */
export interface TransferPort extends Place {
  server: Server;
}

/** Listens where the last start did, which `placeFile` tells, if the port is still free. */
export async function openTransferPort(placeFile: string): Promise<TransferPort> {
  const place = readPlace(placeFile);
  const server = await listen(place.port).catch(() => listen(0));
  const { port } = server.address() as AddressInfo;
  if (port !== place.port) savePlace(placeFile, { ...place, port });
  return { server, port, key: place.key };
}

async function listen(port: number): Promise<Server> {
  const server = createServer().unref().listen(port, '127.0.0.1');
  await once(server, 'listening');
  return server;
}

function savePlace(file: string, place: Place): void {
  try {
    writeFileSync(file, JSON.stringify(place), { mode: 0o600 });
  } catch {
    // On a full disk, the next start only has to load the scripts anew.
  }
}

function readPlace(file: string): Place {
  try {
    const { port, key } = JSON.parse(readFileSync(file, 'utf8'));
    if (Number.isInteger(port) && typeof key === 'string') return { port, key };
  } catch {
    // The first start has none yet, and a damaged one costs no more than a new one.
  }
  return { port: 0, key: randomBytes(16).toString('hex') };
}
