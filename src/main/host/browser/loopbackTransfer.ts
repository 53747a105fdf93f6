import { createHmac, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { Readable } from 'node:stream';
import { finished, pipeline } from 'node:stream/promises';
import type { ReceivedFile, TransferResponse } from '../hostTypes.ts';
import type { TransferPort } from './transferPort.ts';

/** Bytes that a page will fetch, as parts that follow one another or as a stream. */
export type Parcel = readonly (string | Uint8Array)[] | { stream: Readable };

const sliceSize = 1024 * 1024;
const unclaimedStreamTimeoutMs = 60_000;
/** An upload has two blocks under way at a time. */
const maxSpareContents = 2;
const spareTimeoutMs = 10_000;

type Responder = (request: IncomingMessage, response: ServerResponse) => Promise<void>;

/**
 * Carries large contents between this process and the browser. The debugging pipe takes some 80 ms
 * for each megabyte, in which nothing else gets through; HTTP takes 5. The server listens on this
 * machine only, and every transfer has a URL of its own that nobody can guess and that works once.
 * Only the application's own files keep their URLs.
 */
export class LoopbackTransfer {
  readonly #responders = new Map<string, Responder>();
  readonly #fileResponders = new Map<string, Responder>();
  readonly #key: string;
  readonly #port: number;
  /** Memory for the next contents of the same size. */
  #spareContents: Buffer[] = [];
  #spareTimer: NodeJS.Timeout | undefined;

  constructor({ server, port, key }: TransferPort) {
    this.#key = key;
    this.#port = port;
    createServer((request, response) => {
      const path = request.url ?? '';
      const respond = this.#responders.get(path) ?? this.#fileResponders.get(path);
      this.#responders.delete(path);
      if (!respond) response.writeHead(404).end();
      // The page may go away in the middle of a transfer.
      else respond(request, response).catch(() => response.destroy());
    })
      .listen(server)
      .unref();
  }

  /**
   * The URL of one of the application's files. It stays the same until the file changes, so that the
   * browser can keep the file, and the compiled form of a script, for later starts.
   */
  async share(file: string, headers: Readonly<Record<string, string>>): Promise<string> {
    const { mtimeMs, size } = await stat(file);
    const version = JSON.stringify([file, mtimeMs, size]);
    const path = `/${createHmac('sha256', this.#key).update(version).digest('hex')}`;
    this.#fileResponders.set(path, async (_request, response) => {
      response.writeHead(200, {
        ...headers,
        'Access-Control-Allow-Origin': '*',
        'Cache-Control': 'max-age=31536000, immutable',
      });
      await pipeline(createReadStream(file), response);
    });
    return `http://127.0.0.1:${this.#port}${path}`;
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
      if ('stream' in parcel) await pipeline(parcel.stream, response);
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
      const content = this.#allocate(Number(request.headers['content-length']));
      let offset = 0;
      for await (const part of request) offset += (part as Buffer).copy(content, offset);
      response.writeHead(204, { 'Access-Control-Allow-Origin': '*' }).end();
      receive(content);
    });
  }

  /**
   * Takes back the bytes of a received content, which nobody may read any more. New memory for each
   * block of a large file would cost more time, most of it in garbage collections, than the upload.
   */
  reuse(bytes: Uint8Array): void {
    const { buffer, byteLength } = bytes;
    const isWhole = byteLength === buffer.byteLength && byteLength >= sliceSize;
    if (!isWhole || this.#spareContents.some((spare) => spare.buffer === buffer)) return;
    this.#spareContents = [Buffer.from(buffer), ...this.#spareContents].slice(0, maxSpareContents);
    clearTimeout(this.#spareTimer);
    this.#spareTimer = setTimeout(() => {
      this.#spareContents = [];
    }, spareTimeoutMs).unref();
  }

  #allocate(size: number): Buffer {
    const spare = this.#spareContents.find(({ byteLength }) => byteLength === size);
    this.#spareContents = this.#spareContents.filter((each) => each !== spare);
    return spare ?? Buffer.allocUnsafeSlow(size);
  }

  /** Like `expect`, but for files of any size. The page's response is what `take` resolves to. */
  receive(take: (file: ReceivedFile) => Promise<TransferResponse>): string {
    return this.#open(async (request, response) => {
      const connection = new AbortController();
      response.once('close', () => connection.abort());
      const size = Number(request.headers['content-length']);
      const { status, text } = await take({ content: request, size, signal: connection.signal });
      // The page reads no response before it has sent the whole file.
      await finished(request.resume());
      response.writeHead(status, {
        'Access-Control-Allow-Origin': '*',
        'Cache-Control': 'no-store',
        'Content-Type': 'text/plain; charset=utf-8',
      });
      response.end(text);
    });
  }

  #open(respond: Responder): string {
    const path = `/${randomBytes(16).toString('hex')}`;
    this.#responders.set(path, respond);
    return `http://127.0.0.1:${this.#port}${path}`;
  }
}
