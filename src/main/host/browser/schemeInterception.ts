/*
 * Serves the application's own schemes to the browser through the debugger's Fetch domain.
 * Handlers are registered by scheme and sessions are attached in either order; whichever comes
 * later causes the patterns to be sent. A paused request is mapped back to its application URL,
 * given to the handler of its scheme, and answered with content, a redirect or a failure.
 */
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import type { Protocol } from 'devtools-protocol';
import type { SchemeAnswer, SchemeHandler } from '../hostTypes.ts';
import { originOfScheme, toApplicationUrl, toBrowserUrl } from './applicationOrigin.ts';
import type { DebuggingSession } from './debuggingPipe.ts';

/**
 * Looked up by extension in lower case. Responses forbid sniffing, so a file type missing here
 * reaches the page as plain bytes, and a script or style sheet of that type won't load.
 */
const contentTypes: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/**
 * What pages of the application may load. Scripts come from the application alone; mails bring
 * their own styles, pictures and fonts, and pages talk to the mail service wherever it stands.
 */
const contentSecurityPolicy = [
  "default-src 'self'",
  "script-src 'self'",
  "worker-src 'self' blob:",
  "style-src * 'unsafe-inline' blob: data:",
  'img-src * blob: data: {schemes}',
  'media-src * blob: data: {schemes}',
  'font-src * data:',
  'connect-src * blob: data: {schemes}',
  'frame-src * blob: data:',
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');

/** Answers what pages load from the application's own schemes. Everything else passes untouched. */
export class SchemeInterception {
  /**
   * Keyed by the scheme without its colon.
   */
  readonly #handlers = new Map<string, SchemeHandler>();
  /**
   * Kept so that a scheme added later also reaches the sessions attached before it.
   */
  readonly #sessions = new Set<DebuggingSession>();

  isHandled(scheme: string): boolean {
    return this.#handlers.has(scheme);
  }

  /** Whether pages of an origin are the application's own. */
  isApplicationOrigin(origin: string): boolean {
    return [...this.#handlers.keys()].some((scheme) => originOfScheme(scheme) === origin);
  }

  toBrowserUrl(url: string): string {
    return toBrowserUrl(url, this.#handlers);
  }

  toApplicationUrl(url: string): string {
    return toApplicationUrl(url, this.#handlers);
  }

  /**
   * Sends the whole list of patterns again to each session, not just those of the new scheme.
   */
  add(scheme: string, handler: SchemeHandler): void {
    this.#handlers.set(scheme, handler);
    for (const session of this.#sessions) void this.#enable(session);
  }

  /** Answers the requests of a page, a frame or a worker from now on. */
  async attach(session: DebuggingSession): Promise<void> {
    this.#sessions.add(session);
    // Listening starts before the patterns are sent, so that no request can pause without a
    // listener.
    session.on('Fetch.requestPaused', (paused) => void this.#answer(session, paused));
    await this.#enable(session);
  }

  async #enable(session: DebuggingSession): Promise<void> {
    // A scheme's pages are reached under an origin that stands for it, but a page may also name
    // the scheme directly, so both forms are caught. Without any scheme nothing is sent, and `add`
    // makes up for it.
    const patterns = [...this.#handlers.keys()].flatMap((scheme) => [
      { urlPattern: `${originOfScheme(scheme)}/*` },
      { urlPattern: `${scheme}:*` },
    ]);
    if (patterns.length > 0) await session.send('Fetch.enable', { patterns });
  }

  async #answer(
    session: DebuggingSession,
    { requestId, request }: Protocol.Fetch.RequestPausedEvent,
  ): Promise<void> {
    const url = this.toApplicationUrl(request.url);
    const handler = this.#handlers.get(url.slice(0, url.indexOf(':')));
    // A paused request hangs until it is answered, so whatever goes wrong here, be it a missing
    // handler, a rejection, a refusal or an unreadable file, ends in a failed request. That last
    // command may fail too, for example when the page has gone, and then nobody is left to tell.
    try {
      if (!handler) throw new Error(`No handler for ${url}`);
      const { method, headers } = request;
      const answer = await handler({ url, method, headers });
      await session.send('Fetch.fulfillRequest', {
        requestId,
        ...(await this.#toResponse(answer)),
      });
    } catch {
      await session
        .send('Fetch.failRequest', { requestId, errorReason: 'AccessDenied' })
        .catch(() => undefined);
    }
  }

  async #toResponse(
    answer: SchemeAnswer,
  ): Promise<Omit<Protocol.Fetch.FulfillRequestRequest, 'requestId'>> {
    // Thrown so that a refusal takes the same way out as an error; the page can't tell them apart.
    if ('refused' in answer) throw new Error('Refused');
    if ('redirect' in answer) {
      // Status 307 makes the browser repeat the request with the same method and body.
      return { responseCode: 307, responseHeaders: [{ name: 'Location', value: answer.redirect }] };
    }
    const { status, contentType, body } =
      'file' in answer
        ? {
            status: 200,
            contentType:
              contentTypes[extname(answer.file).toLowerCase()] ?? 'application/octet-stream',
            body: await readFile(answer.file),
          }
        : answer;
    // Built for each answer, so that schemes added since are included: `a` and `b` give `a: b:`,
    // which replaces each `{schemes}` in the policy.
    const schemes = [...this.#handlers.keys()].map((scheme) => `${scheme}:`).join(' ');
    return {
      responseCode: status ?? 200,
      responseHeaders: [
        { name: 'Content-Type', value: contentType },
        { name: 'X-Content-Type-Options', value: 'nosniff' },
        { name: 'Cache-Control', value: 'no-store' },
        {
          name: 'Content-Security-Policy',
          value: contentSecurityPolicy.replaceAll('{schemes}', schemes),
        },
      ],
      body: Buffer.from(body).toString('base64'),
    };
  }
}
