export interface HttpResponse {
  status: number;
  /** Where the response came from, after redirects. */
  url: string;
  headers: Headers;
  /** Absent for an empty body. */
  body: unknown;
  /** The body is a text as it came, not a value read from JSON. */
  isText: boolean;
}
