import { type RequestKey, requestEndpoints } from 'corvane-interface';
import type { DevService } from '../index.ts';

/** Records of a response, as far as a test looks into them. */
// biome-ignore lint/suspicious/noExplicitAny: answers are whatever the service sends, and the test says what it expects.
export type ResponseBody = any;

/** A signed-in client that sends raw requests. */
export class TestClient {
  readonly email: string;
  readonly #service: DevService;
  readonly #headers: Record<string, string>;

  constructor(
    service: DevService,
    email: string,
    { accessToken }: { accessToken: string } = service.control.signIn({ email }),
  ) {
    this.email = email;
    this.#service = service;
    this.#headers = { authorization: `Bearer ${accessToken}` };
  }

  /** Requests a path as it stands. */
  fetch(path: string, init: RequestInit = {}): Promise<Response> {
    const headers = { ...this.#headers, ...(init.headers as Record<string, string>) };
    return fetch(new URL(path, this.#service.url), { ...init, headers });
  }

  /** Sends a request key with its parameters and returns the response's body. */
  async request(key: RequestKey, parameters: Record<string, unknown> = {}): Promise<ResponseBody> {
    const { interface: name, method, path } = requestEndpoints[key];
    const form = new URLSearchParams();
    for (const [field, value] of Object.entries(parameters)) {
      form.set(field, typeof value === 'object' ? JSON.stringify(value) : String(value));
    }
    if (method === 'GET') return (await this.fetch(`/${path}?${form}`)).json();
    const isForm = name === 'webmail';
    const body = isForm ? form : JSON.stringify(parameters);
    const headers: Record<string, string> = isForm ? {} : { 'content-type': 'application/json' };
    return (await this.fetch(`/${path}`, { method, body, headers })).json();
  }

  /** Queries the core API, whose parameters are one JSON text. */
  async core(path: string, data: object): Promise<ResponseBody> {
    const query = new URLSearchParams({ data: JSON.stringify(data) });
    const response: ResponseBody = await (await this.fetch(`${path}?${query}`)).json();
    return response.data;
  }

  /** The newest mail of a folder. */
  async newest(folderId: string): Promise<ResponseBody> {
    const requested = { query: { folderId }, offset: 0, length: 1 };
    return (await this.request('MailQueryMailList', requested)).dataList[0];
  }

  /** The whole of the newest mail of a folder. */
  async readNewest(folderId: string): Promise<ResponseBody> {
    const { mailId } = await this.newest(folderId);
    return (await this.request('MailLoadMail', { mailId })).data;
  }
}
