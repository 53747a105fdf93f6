/** What went wrong, as a record. Producers may add fields of their own; all of them travel along. */
export interface BasicError {
  /** A `GlobalErrCode` value, a formed code ("http:503", "rpc:…"), or a code of one module. */
  code: string;
  /** An English sentence for logs; never shown to a user as it is. */
  reason: string;
  cause?: unknown;
  /** The server's own text, fit to be shown in place of a translated one. */
  message?: string;
  httpStatus?: number;
  traceId?: string;
  detailErrorCode?: string;
  resultCode?: number | string;
  resultMsg?: string;
  telemetryCode?: string;
}

/** The outcome of an operation that can fail. Test it, return early, then read `value`. */
export type EitherResult<T, E = BasicError> = Ok<T> | Err<E>;

export class Ok<T> {
  readonly value: T;

  constructor(value: T) {
    this.value = value;
  }

  isOk(): this is Ok<T> {
    return true;
  }

  isErr(): this is Err<never> {
    return false;
  }

  /** A new `Ok` that holds what `change` makes of the value. */
  applyOnOk<U>(change: (value: T) => U): Ok<U> {
    return new Ok(change(this.value));
  }
}

export class Err<E = BasicError> {
  readonly value: E;

  constructor(value: E) {
    this.value = value;
  }

  isOk(): this is Ok<never> {
    return false;
  }

  isErr(): this is Err<E> {
    return true;
  }

  /** This same failure; `change` is never called. */
  applyOnOk(_change: (value: never) => unknown): this {
    return this;
  }
}

/** Wraps a success value; without an argument, the success of something that returns nothing. */
export function ok(): Ok<undefined>;
export function ok<T>(value: T): Ok<T>;
export function ok<T>(value?: T): Ok<T | undefined> {
  return new Ok(value);
}

/** Wraps an error record. */
export function err<E extends BasicError>(error: E): Err<E> {
  return new Err(error);
}

/** Whether a value is an error record: an object whose `code` and `reason` are texts. */
export function isBasicErrorType(value: unknown): value is BasicError {
  return (
    typeof value === 'object' &&
    value !== null &&
    'code' in value &&
    typeof value.code === 'string' &&
    'reason' in value &&
    typeof value.reason === 'string'
  );
}
