import type { EitherResult } from 'corvane-err-utils';
import type { RequestKey } from 'corvane-interface';

/** Keys are named after what they do, and only reads are safe to send twice. */
const readKey = /(?:Get|List|Load|Query|Search)[A-Z]/;

export const isReadKey = (key: RequestKey): boolean => readKey.test(key);

/** Sends reads again that hang on a dead connection. The first response to arrive counts. */
export function createReadResender() {
  const inFlight = new Set<() => void>();
  return {
    send<T, E>(request: () => Promise<EitherResult<T, E>>): Promise<EitherResult<T, E>> {
      const response = Promise.withResolvers<EitherResult<T, E>>();
      let attempts = 0;
      function attempt(): void {
        attempts += 1;
        const number = attempts;
        request().then((result) => {
          if (result.isOk() || number === attempts) response.resolve(result);
        }, response.reject);
      }
      inFlight.add(attempt);
      attempt();
      return response.promise.finally(() => inFlight.delete(attempt));
    },

    resendReads(): void {
      for (const attempt of inFlight) attempt();
    },
  };
}
