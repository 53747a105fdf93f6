import type { EitherResult } from 'corvane-err-utils';
import {
  NumericBoolean,
  type RequestKey,
  RpcMailOperation,
  requestEndpoints,
} from 'corvane-interface';
import type { RequestRecord } from 'corvane-request-routes';

/** Marking a mail twice is the same as marking it once. */
const repeatableOperations: readonly unknown[] = [
  RpcMailOperation.MarkRead,
  RpcMailOperation.MarkUnread,
  RpcMailOperation.ChangeTag,
];

/** Keys whose parameters decide whether sending the request twice does no more than sending it once. */
const repeatableCalls: { [Key in RequestKey]?: (parameters: RequestRecord) => boolean } = {
  MailOperateMails: ({ op }) => repeatableOperations.includes(op),
  SettingGeneralGetInternetCalendar: ({ isCreateNew }) => isCreateNew === NumericBoolean.False,
};

/** Whether sending a request twice does no more than sending it once. */
export const isRepeatable = (key: RequestKey, parameters: RequestRecord): boolean =>
  requestEndpoints[key].effect !== 'write' || repeatableCalls[key]?.(parameters) === true;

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
