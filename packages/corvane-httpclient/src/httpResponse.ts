export type HttpResponseHeaders = Pick<Headers, 'get' | 'getSetCookie'>;

export interface HttpResponse {
  status: number;
  /** Where the response came from, after redirects. */
  url: string;
  headers: HttpResponseHeaders;
  /** Absent for an empty body. */
  body: unknown;
  /** The body is a text as it came, not a value read from JSON. */
  isText: boolean;
}
