import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** Bytes that a page will fetch, as parts that follow one another, as a file or as a stream. */
export type Parcel = readonly (string | Uint8Array)[] | { file: string } | { stream: Readable };

const sliceSize = 1024 * 1024;
const unclaimedStreamTimeoutMs = 60_000;

type Responder = (request: IncomingMessage, response: ServerResponse) => Promise<void>;

/**
 * Carries large contents between this process and the browser. The debugging pipe takes some 80 ms
 * for each megabyte, in which nothing else gets through; HTTP takes 5. The server listens on this
 * machine only, and every transfer has a URL of its own that nobody can guess and that works once.
 */
export class LoopbackTransfer {
  readonly #server: Server;
  readonly #responders = new Map<string, Responder>();

  private constructor() {
    this.#server = createServer((request, response) => {
      const path = request.url ?? '';
      const respond = this.#responders.get(path);
      this.#responders.delete(path);
      if (!respond) response.writeHead(404).end();
      // The page may go away in the middle of a transfer.
      else respond(request, response).catch(() => response.destroy());
    });
  }

  static async start(): Promise<LoopbackTransfer> {
    const transfer = new LoopbackTransfer();
    transfer.#server.listen(0, '127.0.0.1');
    transfer.#server.unref();
    await once(transfer.#server, 'listening');
    return transfer;
  }

  /** The URL at which the browser can fetch a parcel, once. */
  offer(parcel: Parcel, headers: Readonly<Record<string, string>> = {}, status = 200): string {
    // A page that has gone away never fetches its stream, which would keep a file or socket open.
    const expiry =
      'stream' in parcel
        ? setTimeout(() => parcel.stream.destroy(), unclaimedStreamTimeoutMs).unref()
        : undefined;
    return this.#open(async (_request, response) => {
      clearTimeout(expiry);
      response.writeHead(status, {
        ...headers,
        'Access-Control-Allow-Origin': '*',
        // The browser would write it all to the disk, where mails may not lie in the clear.
        'Cache-Control': 'no-store',
      });
      if ('file' in parcel) await pipeline(createReadStream(parcel.file), response);
      else if ('stream' in parcel) await pipeline(parcel.stream, response);
      else {
        for (const part of parcel) {
          const bytes = typeof part === 'string' ? Buffer.from(part) : part;
          // A write of everything at once would hold up this process.
          for (let offset = 0; offset < bytes.length; offset += sliceSize) {
            const isReady = response.write(bytes.subarray(offset, offset + sliceSize));
            if (!isReady) await once(response, 'drain');
          }
        }
        response.end();
      }
    });
  }

  /** The URL to which a page can send something, once. */
  expect(receive: (content: Buffer) => void): string {
    return this.#open(async (request, response) => {
      const content = Buffer.allocUnsafeSlow(Number(request.headers['content-length']));
      let offset = 0;
      for await (const part of request) offset += (part as Buffer).copy(content, offset);
      response.writeHead(204, { 'Access-Control-Allow-Origin': '*' }).end();
      receive(content);
    });
  }

  #open(respond: Responder): string {
    const path = `/${randomBytes(16).toString('hex')}`;
    this.#responders.set(path, respond);
    const { port } = this.#server.address() as AddressInfo;
    return `http://127.0.0.1:${port}${path}`;
  }
}
