import { readFile, stat } from 'node:fs/promises';
import type { Protocol } from 'devtools-protocol';
import type { SchemeHandler, SchemeResponse } from '../hostTypes.ts';
import { originOfScheme, toApplicationUrl, toBrowserUrl } from './applicationOrigin.ts';
import { buildContentSecurityPolicy } from './contentSecurityPolicy.ts';
import { contentTypeOf } from './contentTypes.ts';
import type { DebuggingSession } from './debuggingPipe.ts';
import type { LoopbackTransfer, Parcel } from './loopbackTransfer.ts';

type PausedRequest = Protocol.Fetch.RequestPausedEvent;

/** Decides where the main frame of a window may go. */
export interface NavigationGuard {
  mainFrame: string;
  /** Whether the frame may load a document; the address is in the application's form. */
  mayLoad(url: string): boolean;
}

/** A page, a frame or a worker whose requests are answered. */
interface Client {
  session: DebuggingSession;
  guard: NavigationGuard | undefined;
  /** The frames that show pages of the application. */
  applicationFrames: Set<string>;
}

/** Up to this size the debugging pipe is faster than a transfer of its own. */
const largestBody = 16 * 1024;

/**
 * Answers what pages load from the application's own schemes, and asks where their windows may go.
 * Everything else passes untouched.
 */
export class Interception {
  readonly #transfer: LoopbackTransfer;
  readonly #handlers = new Map<string, SchemeHandler>();
  readonly #clients = new Map<DebuggingSession, Client>();

  constructor(transfer: LoopbackTransfer) {
    this.#transfer = transfer;
  }

  isHandled(scheme: string): boolean {
    return this.#handlers.has(scheme);
  }

  /** The origins of the application's own pages. */
  get origins(): string[] {
    return [...this.#handlers.keys()].map(originOfScheme);
  }

  toBrowserUrl(url: string): string {
    return toBrowserUrl(url, this.#handlers);
  }

  toApplicationUrl(url: string): string {
    return toApplicationUrl(url, this.#handlers);
  }

  add(scheme: string, handler: SchemeHandler): void {
    this.#handlers.set(scheme, handler);
    for (const client of this.#clients.values()) {
      this.#enable(client).catch(() => this.detach(client.session));
    }
  }

  /** A page has gone to an address of an application scheme, which has no page to show. */
  notify(url: string): void {
    const handler = this.#findHandler(url);
    if (!handler) return;
    Promise.try(handler, { url, method: 'GET', headers: {} })
      // Nobody waits for the response.
      .catch(() => undefined);
  }

  /** Answers the requests of a page, a frame or a worker from now on. */
  async attach(session: DebuggingSession, guard?: NavigationGuard): Promise<void> {
    const client: Client = { session, guard, applicationFrames: new Set() };
    this.#clients.set(session, client);
    session.on('Page.frameNavigated', ({ frame }) => {
      if (this.origins.includes(frame.securityOrigin)) client.applicationFrames.add(frame.id);
      else client.applicationFrames.delete(frame.id);
    });
    session.on('Fetch.requestPaused', (paused) => {
      // The page that asked may go at any time.
      this.#handle(client, paused).catch(() => undefined);
    });
    await this.#enable(client);
  }

  detach(session: DebuggingSession): void {
    this.#clients.delete(session);
  }

  #findHandler(url: string): SchemeHandler | undefined {
    return this.#handlers.get(url.slice(0, url.indexOf(':')));
  }

  async #enable({ session, guard }: Client): Promise<void> {
    const patterns: Protocol.Fetch.RequestPattern[] = [...this.#handlers.keys()].flatMap(
      (scheme) => [{ urlPattern: `${originOfScheme(scheme)}/*` }, { urlPattern: `${scheme}:*` }],
    );
    if (guard) {
      patterns.push(
        { urlPattern: '*', resourceType: 'Document' },
        { urlPattern: '*', resourceType: 'Document', requestStage: 'Response' },
      );
    }
    if (patterns.length > 0) await session.send('Fetch.enable', { patterns });
  }

  async #handle(client: Client, paused: PausedRequest): Promise<void> {
    const { session, applicationFrames } = client;
    const { requestId, request, resourceType, frameId } = paused;
    if (!this.#mayPass(client, paused)) {
      await session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      return;
    }
    const url = this.toApplicationUrl(request.url);
    const handler = this.#findHandler(url);
    if (!handler || paused.responseStatusCode !== undefined) {
      await session.send('Fetch.continueRequest', { requestId });
      return;
    }
    try {
      const { method, headers } = request;
      const response = await handler({ url, method, headers });
      // Documents, and frames of a mail that is kept apart, may not load from loopback addresses.
      const mayTransfer = resourceType !== 'Document' && applicationFrames.has(frameId);
      await this.#respond(session, requestId, response, mayTransfer);
    } catch {
      await session.send('Fetch.failRequest', { requestId, errorReason: 'Failed' });
    }
  }

  /** Asks where the main frame of a window may go. */
  #mayPass({ guard }: Client, paused: PausedRequest): boolean {
    if (paused.resourceType !== 'Document' || paused.frameId !== guard?.mainFrame) return true;
    if (paused.responseStatusCode === undefined) {
      return guard.mayLoad(this.toApplicationUrl(paused.request.url));
    }
    const target = findWayOutOfWeb(paused);
    if (target === undefined) return true;
    if (guard.mayLoad(target)) this.notify(target);
    return false;
  }

  async #respond(
    session: DebuggingSession,
    requestId: string,
    response: SchemeResponse,
    mayTransfer: boolean,
  ): Promise<void> {
    if ('refused' in response) {
      await session.send('Fetch.failRequest', { requestId, errorReason: 'AccessDenied' });
      return;
    }
    if ('redirect' in response) {
      await session.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: 307,
        responseHeaders: [{ name: 'Location', value: this.toBrowserUrl(response.redirect) }],
      });
      return;
    }
    const isFile = 'file' in response;
    const responseCode = isFile ? 200 : (response.status ?? 200);
    const headers = {
      'Content-Type': isFile ? contentTypeOf(response.file) : response.contentType,
      'Content-Security-Policy': buildContentSecurityPolicy(this.#handlers.keys()),
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'no-store',
    };
    const parcel: Parcel = isFile ? { file: response.file } : [response.body];
    const size = isFile ? (await stat(response.file)).size : response.body.length;
    if (size > largestBody && mayTransfer) {
      const url = this.#transfer.offer(parcel, headers, responseCode);
      await session.send('Fetch.continueRequest', { requestId, url, method: 'GET' });
      return;
    }
    const body = isFile ? await readFile(response.file) : Buffer.from(response.body);
    await session.send('Fetch.fulfillRequest', {
      requestId,
      responseCode,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: body.toString('base64'),
    });
  }
}

/** The address of a redirection that leaves the web, which no further request will tell. */
function findWayOutOfWeb({ responseStatusCode = 0, responseHeaders = [] }: PausedRequest) {
  if (responseStatusCode < 300 || responseStatusCode > 399) return undefined;
  const location = responseHeaders.find(({ name }) => name.toLowerCase() === 'location')?.value;
  return location && URL.canParse(location) && !/^https?:/i.test(location) ? location : undefined;
}
