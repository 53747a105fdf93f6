import type { IncomingHttpHeaders } from 'node:http';

/** A request's parameters, from wherever the client put them. */
export type Parameters = Record<string, unknown>;

/** A request as the service's interfaces read it: whole, with the values of the path's placeholders. */
export class ServiceRequest {
  readonly method: string;
  readonly url: URL;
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
    this.url = request.url;
    this.headers = request.headers;
    this.body = request.body;
    this.params = request.params;
  }

  /** The token that the request carries, in its header or, for links, in its query. */
  get accessToken(): string | undefined {
    const bearer = /^Bearer (.+)$/.exec(this.headers.authorization ?? '')?.[1];
    const query = this.url.searchParams;
    return bearer ?? query.get('accessToken') ?? query.get('accesstoken') ?? undefined;
  }

  /** Everything the request says: its query, the fields of its JSON or form body, its path. */
  async parameters(): Promise<Parameters> {
    const query = Object.fromEntries(this.url.searchParams);
    return { ...query, ...(await this.#bodyFields()), ...this.params };
  }

  /** The body as a form, URL-encoded or multipart. */
  form(): Promise<FormData> {
    const contentType = this.headers['content-type'] ?? 'application/x-www-form-urlencoded';
    return new Response(new Uint8Array(this.body), {
      headers: { 'content-type': contentType },
    }).formData();
  }

  async #bodyFields(): Promise<object> {
    if (this.body.length === 0) return {};
    const contentType = this.headers['content-type'] ?? '';
    if (contentType === 'application/octet-stream') return { content: this.body };
    if (contentType.includes('json')) {
      const value: unknown = JSON.parse(this.body.toString('utf8'));
      return typeof value === 'object' && value !== null ? value : {};
    }
    return contentType.includes('form') ? Object.fromEntries(await this.form()) : {};
  }
}
