import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { buffer } from 'node:stream/consumers';

/** A request as the service's interfaces read it: whole, with the values of the path's placeholders. */
export class ServiceRequest {
  readonly method: string;
  readonly path: string;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  readonly body: Buffer;
  readonly params: Readonly<Record<string, string>>;

  constructor(request: {
    method: string;
    url: URL;
    headers: IncomingHttpHeaders;
    body: Buffer;
    params: Readonly<Record<string, string>>;
  }) {
    this.method = request.method;
    this.path = request.url.pathname;
    this.query = request.url.searchParams;
    this.headers = request.headers;
    this.body = request.body;
    this.params = request.params;
  }

  /** The body as JSON; an empty body is an empty record. */
  json(): unknown {
    return this.body.length === 0 ? {} : JSON.parse(this.body.toString('utf8'));
  }

  /** The body as a form, URL-encoded or multipart. */
  form(): Promise<FormData> {
    const contentType = this.headers['content-type'] ?? 'application/x-www-form-urlencoded';
    return new Response(new Uint8Array(this.body), {
      headers: { 'content-type': contentType },
    }).formData();
  }
}

/** Reads a request's whole body. */
export function readBody(request: IncomingMessage): Promise<Buffer> {
  return buffer(request);
}
