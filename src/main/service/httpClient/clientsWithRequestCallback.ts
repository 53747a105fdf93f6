import type { EitherResult } from 'corvane-err-utils';
import {
  CoreApiHttpClientImpl,
  type IRequestError,
  type RequestConfig,
  type RequestData,
  type ServiceConnectionSettings,
} from 'corvane-httpclient';
import {
  DesktopWebMailServerHttpClient,
  type DesktopWebMailServerHttpClientSettings,
} from './desktopWebMailServerHttpClient.ts';

/** Callbacks for the outcome of each request of a client. */
export interface RequestCallbacks {
  onRequestError?: (error: IRequestError) => void;
  onRequestSuccess?: () => void;
}

/** The web-mail server's client of one account, which tells how its requests end. */
export class DesktopWebMailServerHttpClientWithRequestCallback {
  readonly #client: DesktopWebMailServerHttpClient;
  readonly #callbacks: RequestCallbacks;

  constructor(settings: DesktopWebMailServerHttpClientSettings & RequestCallbacks) {
    this.#client = new DesktopWebMailServerHttpClient(settings);
    this.#callbacks = settings;
  }

  post(apiPath: string, data?: RequestData | FormData, config?: RequestConfig) {
    return report(this.#client.post(apiPath, data, config), this.#callbacks);
  }

  get(apiPath: string, data?: RequestData) {
    return report(this.#client.get(apiPath, data), this.#callbacks);
  }
}

/** The core API's client of one account, which tells how its requests end. */
export class CoreApiHttpClientWithRequestCallback {
  readonly #client: CoreApiHttpClientImpl;
  readonly #callbacks: RequestCallbacks;

  constructor(settings: ServiceConnectionSettings & RequestCallbacks) {
    this.#client = new CoreApiHttpClientImpl({ ...settings, options: { acceptEncoding: 'gzip' } });
    this.#callbacks = settings;
  }

  getServiceTime(): number {
    return this.#client.getServiceTime();
  }

  post(apiPath: string, params?: RequestData) {
    return report(this.#client.post(apiPath, params), this.#callbacks);
  }

  get(apiPath: string, params?: RequestData, signal?: AbortSignal) {
    return report(this.#client.get(apiPath, params, signal), this.#callbacks);
  }
}

async function report<T>(
  request: Promise<EitherResult<T, IRequestError>>,
  { onRequestError, onRequestSuccess }: RequestCallbacks,
): Promise<EitherResult<T, IRequestError>> {
  const result = await request;
  if (result.isErr()) onRequestError?.(result.value);
  else onRequestSuccess?.();
  return result;
}
