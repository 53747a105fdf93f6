import { type BasicError, type Err, err, GlobalErrCode, isBasicErrorType } from 'corvane-err-utils';

type PstWriterErrCode = Extract<keyof typeof GlobalErrCode, `PST_WRITER_${string}`>;

/** A failure of the writer: its code, the rule that was broken, and what lies underneath. */
export function pstWriterError(
  code: PstWriterErrCode,
  reason: string,
  cause?: unknown,
): Err<BasicError> {
  const record = { code: GlobalErrCode[code], reason };
  return err(cause === undefined ? record : { ...record, cause });
}

/** Turns any thrown value into the cause of an error record: what is no error gets wrapped. */
export function toPSTFileWriterCause(cause: unknown): unknown {
  if (cause instanceof Error || isBasicErrorType(cause) || hasMessage(cause)) return cause;
  return new Error('non-Error value thrown', { cause });
}

function hasMessage(value: unknown): boolean {
  return (
    typeof value === 'object' &&
    value !== null &&
    'message' in value &&
    typeof value.message === 'string'
  );
}
