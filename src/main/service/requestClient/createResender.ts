import type { EitherResult } from 'corvane-err-utils';
/** Sends requests again that hang on a dead connection. The first response to arrive counts. */
export function createResender() {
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

    resend(): void {
      for (const attempt of inFlight) attempt();
    },
  };
}
