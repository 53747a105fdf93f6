import { type BasicError, isBasicErrorType } from 'corvane-err-utils';

/** One message of the post-message protocol, in either direction. */
export interface MessagePayload {
  /** Names a request; its response has the same one. */
  id: string;
  type: 'request' | 'response';
  /** The function that is called. */
  func: string;
  /** The parameter of a request or the value of a response. */
  body?: unknown;
  error?: BasicError;
}

/** Whether a value that came from outside is a message of the protocol; its body can be anything. */
export function isMessagePayload(value: unknown): value is MessagePayload {
  if (typeof value !== 'object' || value === null) return false;
  const { id, type, func, error }: { [Field in keyof MessagePayload]?: unknown } = value;
  return (
    typeof id === 'string' &&
    typeof func === 'string' &&
    (type === 'request' || type === 'response') &&
    (error === undefined || isBasicErrorType(error))
  );
}
