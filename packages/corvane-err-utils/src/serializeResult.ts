import { type BasicError, type EitherResult, err, isBasicErrorType, ok } from './result.ts';

/** A result as plain data, fit for the message channel between two processes. */
export interface SerializedResult<T = unknown> {
  value: T | BasicError;
  isErr: boolean;
}

/** Whether a value is a failure in its serialised form. */
export function isErrSerialization(value: unknown): value is { value: BasicError; isErr: true } {
  return typeof value === 'object' && value !== null && 'isErr' in value && value.isErr === true;
}

/** Turns a result into plain data; exceptions among the causes keep name, message and stack. */
export function serializeResult<T>(result: EitherResult<T>): SerializedResult<T> {
  if (result.isOk()) return { value: result.value, isErr: false };
  const error = result.value;
  return { value: { ...error, ...serializedCause(error.cause) }, isErr: true };
}

/** Rebuilds a result from its serialised form; a nested failure becomes its plain error record. */
export function deserializeResult<T>(record: SerializedResult<T>): EitherResult<T> {
  if (!isErrSerialization(record)) return ok(record.value as T);
  const error = record.value;
  if (!isErrSerialization(error.cause)) return err(error);
  return err({ ...error, cause: deserializeResult(error.cause).value });
}

function serializedCause(cause: unknown): { cause?: unknown } {
  // Exceptions come first: one that also carries `code` and `reason` may hold sockets or functions.
  if (cause instanceof Error) {
    return { cause: { name: cause.name, message: cause.message, stack: cause.stack } };
  }
  if (isBasicErrorType(cause)) return { cause: serializeResult(err(cause)) };
  return {};
}
