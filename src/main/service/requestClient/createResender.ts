import type { EitherResult } from 'corvane-err-utils';
import { type RequestKey, RpcMailOperation } from 'corvane-interface';
import type { RequestRecord } from 'corvane-request-routes';

/** Keys are named after what they do. */
const readKey = /(?:Get|List|Load|Query|Search)[A-Z]/;
const otherReadKeys: ReadonlySet<RequestKey> = new Set([
  'ConditionalAccessCheckMyAccesses',
  'Features',
  'GrayConfig',
  'OnlineMeetingGet',
]);

/** Each block is written to its own place, however often it arrives. */
const uploadKeys: ReadonlySet<RequestKey> = new Set([
  'AttachmentCreateFile',
  'AttachmentUploadChunk',
]);

/** Marking a mail twice is the same as marking it once. */
const repeatableOperations: readonly unknown[] = [
  RpcMailOperation.MarkRead,
  RpcMailOperation.MarkUnread,
  RpcMailOperation.ChangeTag,
];

/** Whether a request changes nothing, so that it can be given up at any time. */
export const isRead = (key: RequestKey): boolean => readKey.test(key) || otherReadKeys.has(key);

/** Whether sending a request twice does no more than sending it once. */
export const isRepeatable = (key: RequestKey, parameters: RequestRecord): boolean =>
  isRead(key) ||
  uploadKeys.has(key) ||
  (key === 'MailOperateMails' && repeatableOperations.includes(parameters.op));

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
