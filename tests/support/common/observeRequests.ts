import type { EitherResult } from 'corvane-err-utils';
import type {
  ContractKey,
  RequestClient,
  RequestParameters,
  RequestResponse,
} from 'corvane-request-routes';

type Interceptor<Key extends ContractKey> = (
  send: () => Promise<EitherResult<RequestResponse<Key>>>,
  parameters: RequestParameters<Key>,
) => EitherResult<unknown> | Promise<EitherResult<unknown>>;

/** Wraps a request client so that a test can inspect, delay and damage its traffic. */
export function observeRequests(client: RequestClient) {
  const log: { key: string; parameters: unknown }[] = [];
  const interceptors = new Map<string, unknown[]>();

  const requestClient: RequestClient = {
    ...client,
    async request<Key extends ContractKey>(key: Key, parameters: RequestParameters<Key>) {
      log.push({ key, parameters });
      const send = () => client.request(key, parameters);
      const intercept = interceptors.get(key)?.shift() as Interceptor<Key> | undefined;
      // A test may return a malformed response on purpose.
      return (intercept ? intercept(send, parameters) : send()) as ReturnType<typeof send>;
    },
  };

  /** Routes the next request of a key through `intercept`. Repeated calls queue up. */
  function interceptNext<Key extends ContractKey>(key: Key, intercept: Interceptor<Key>): void {
    interceptors.set(key, [...(interceptors.get(key) ?? []), intercept]);
  }

  return {
    requestClient,
    interceptNext,

    /** The parameters of every request of a key so far. */
    sent: <Key extends ContractKey>(key: Key) =>
      log.filter((one) => one.key === key).map((one) => one.parameters as RequestParameters<Key>),

    /** Lets the service handle the next request of a key, but withholds the response. */
    holdNext(key: ContractKey) {
      const handled = Promise.withResolvers<void>();
      const released = Promise.withResolvers<void>();
      interceptNext(key, async (send) => {
        const result = await send();
        handled.resolve();
        await released.promise;
        return result;
      });
      return { handled: handled.promise, release: released.resolve };
    },
  };
}
