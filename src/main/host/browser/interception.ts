import { readFile, stat } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import type { Protocol } from 'devtools-protocol';
import type { RequestHook, SchemeHandler, SchemeResponse } from '../hostTypes.ts';
import {
  isBlankPage,
  originOfScheme,
  toApplicationUrl,
  toBrowserUrl,
} from './applicationOrigin.ts';
import { buildContentSecurityPolicy } from './contentSecurityPolicy.ts';
import { contentTypeOf } from './contentTypes.ts';
import type { DebuggingSession } from './debuggingPipe.ts';
import type { LoopbackTransfer } from './loopbackTransfer.ts';
import { applyRequestHook, listHookPatterns, toResourceType } from './requestHooks.ts';
import type { WindowFrames } from './windowFrames.ts';

type PausedRequest = Protocol.Fetch.RequestPausedEvent;

/** Decides where the main frame of a window may go. */
export interface NavigationGuard {
  mainFrame: string;
  /** Whether the frame may load a document; the URL is in the application's form. */
  mayLoad(url: string): boolean;
}

/** A page, a frame or a worker whose requests are handled. */
interface Client {
  session: DebuggingSession;
  frames: WindowFrames;
  guard: NavigationGuard | undefined;
  /** The frames that show pages of the application. */
  applicationFrames: Set<string>;
}

/** Up to this size the debugging pipe is faster than a transfer of its own. */
const largestBody = 16 * 1024;
/** The most that a stream may hold where it cannot be transferred. */
const largestBufferedStream = 64 * 1024 * 1024;

/**
 * Serves what pages load from the application's own schemes, and checks their navigations.
 * Everything else passes untouched, unless the request hook names it.
 */
export class Interception {
  readonly #transfer: LoopbackTransfer;
  readonly #handlers = new Map<string, SchemeHandler>();
  readonly #clients = new Map<DebuggingSession, Client>();
  #hook: RequestHook | undefined;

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
    this.#updatePatterns();
  }

  setHook(hook: RequestHook): void {
    this.#hook = hook;
    this.#updatePatterns();
  }

  #updatePatterns(): void {
    for (const client of this.#clients.values()) {
      this.#enable(client).catch(() => this.detach(client.session));
    }
  }

  /** A page has gone to a URL of an application scheme, which has no page to show. */
  notify(url: string): void {
    const handler = this.#findHandler(url);
    if (!handler) return;
    Promise.try(handler, {
      url,
      method: 'GET',
      headers: {},
      isPageAction: true,
      resourceType: 'document',
    })
      // Nobody waits for the response.
      .catch(() => undefined);
  }

  async request(url: string): Promise<SchemeResponse> {
    const handler = this.#findHandler(url);
    const request = { url, method: 'GET', headers: {}, isPageAction: false };
    return handler?.({ ...request, resourceType: 'other' }) ?? { refused: true };
  }

  /** Intercepts the requests of a page, a frame or a worker from now on. */
  async attach(
    session: DebuggingSession,
    frames: WindowFrames,
    guard?: NavigationGuard,
  ): Promise<void> {
    const client: Client = { session, frames, guard, applicationFrames: new Set() };
    this.#clients.set(session, client);
    session.on('Page.frameNavigated', ({ frame }) => {
      const isOurs = this.origins.includes(frame.securityOrigin);
      if (isOurs) client.applicationFrames.add(frame.id);
      else client.applicationFrames.delete(frame.id);
      if (frame.id === frames.mainFrame) {
        // A busy browser can report a new window's blank page, or that it didn't load, after the first
        // request of the next one.
        if (!isBlankPage(frame.unreachableUrl ?? frame.url)) frames.showsApplication = isOurs;
      } else frames.handleDocument(frame.id, frame.url);
    });
    session.on('Page.frameAttached', ({ frameId, parentFrameId }) =>
      frames.add(frameId, parentFrameId),
    );
    session.on('Page.frameDetached', ({ frameId, reason }) => {
      if (reason === 'remove') frames.remove(frameId);
    });
    session.on('Fetch.requestPaused', (paused) => {
      // The requesting page may close at any time.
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
    if (this.#hook) patterns.push(...listHookPatterns(this.#hook));
    if (guard) {
      patterns.push(
        { urlPattern: '*', resourceType: 'Document' },
        { urlPattern: '*', resourceType: 'Document', requestStage: 'Response' },
      );
    }
    if (patterns.length > 0) await session.send('Fetch.enable', { patterns });
  }

  async #handle(client: Client, paused: PausedRequest): Promise<void> {
    const { session, frames, applicationFrames } = client;
    const { requestId, request, resourceType, frameId } = paused;
    if (!this.#mayPass(client, paused)) {
      await session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      return;
    }
    if (isBlankPage(request.url)) {
      await this.#respond(session, requestId, { body: '', contentType: 'text/html' }, false);
      return;
    }
    const url = this.toApplicationUrl(request.url);
    const handler = this.#findHandler(url);
    const isMainFrame = frameId === frames.mainFrame;
    if (!handler || paused.responseStatusCode !== undefined) {
      const isOwn = frames.mayUseSchemes(frameId) || (isMainFrame && resourceType === 'Document');
      const hook = isOwn && !handler && !paused.responseErrorReason ? this.#hook : undefined;
      if (hook) await applyRequestHook(session, paused, hook);
      else await session.send('Fetch.continueRequest', { requestId });
      return;
    }
    // The page's first requests can arrive before the browser reports the page itself.
    if (isMainFrame && resourceType === 'Document') frames.showsApplication = true;
    try {
      const { method, headers } = request;
      const isPageAction = isMainFrame && ['Document', 'Fetch', 'XHR'].includes(resourceType);
      const response = frames.mayUseSchemes(frameId)
        ? await handler({
            url,
            method,
            headers,
            isPageAction,
            resourceType: toResourceType(resourceType),
          })
        : ({ refused: true } as const);
      // Documents, and frames of a mail that is kept apart, may not load from loopback URLs.
      const mayTransfer = resourceType !== 'Document' && applicationFrames.has(frameId);
      await this.#respond(session, requestId, response, mayTransfer);
    } catch {
      await session.send('Fetch.failRequest', { requestId, errorReason: 'Failed' });
    }
  }

  /** Decides where the frames of a window may go. */
  #mayPass({ guard, frames }: Client, paused: PausedRequest): boolean {
    if (paused.resourceType !== 'Document' || !guard) return true;
    if (paused.frameId !== guard.mainFrame) {
      const isWeb = !this.#findHandler(this.toApplicationUrl(paused.request.url));
      return frames.mayNavigate(paused.frameId, isWeb);
    }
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
    const responseCode = ('status' in response && response.status) || 200;
    const contentType = 'file' in response ? contentTypeOf(response.file) : response.contentType;
    const headers = {
      ...(contentType && { 'Content-Type': contentType, 'X-Content-Type-Options': 'nosniff' }),
      'Content-Security-Policy': buildContentSecurityPolicy(this.#handlers.keys()),
      'Cache-Control': 'no-store',
      // What a mail loads must not learn which program shows it.
      'Referrer-Policy': 'no-referrer',
    };
    if (mayTransfer && (await isLarge(response))) {
      const url =
        'file' in response
          ? await this.#transfer.share(response.file, headers)
          : this.#transfer.offer(
              'body' in response ? [response.body] : response,
              headers,
              responseCode,
            );
      await session.send('Fetch.continueRequest', { requestId, url, method: 'GET' });
      return;
    }
    const body = await readContent(response);
    await session.send('Fetch.fulfillRequest', {
      requestId,
      responseCode,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: body.toString('base64'),
    });
  }
}

type Content = { file: string } | { body: Uint8Array | string } | { stream: Readable };

async function isLarge(content: Content): Promise<boolean> {
  if ('stream' in content) return true;
  return ('file' in content ? (await stat(content.file)).size : content.body.length) > largestBody;
}

async function readContent(content: Content): Promise<Buffer> {
  if ('file' in content) return readFile(content.file);
  if ('body' in content) return Buffer.from(content.body);
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of content.stream) {
    size += chunk.length;
    if (size > largestBufferedStream) throw new Error('The stream is too large to send whole.');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** The URL of a redirection that leaves the web, which no further request will tell. */
function findWayOutOfWeb({ responseStatusCode = 0, responseHeaders = [] }: PausedRequest) {
  if (responseStatusCode < 300 || responseStatusCode > 399) return undefined;
  const location = responseHeaders.find(({ name }) => name.toLowerCase() === 'location')?.value;
  return location && URL.canParse(location) && !/^https?:/i.test(location) ? location : undefined;
}
