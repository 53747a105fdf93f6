import { GlobalErrCode } from 'corvane-err-utils';

/** The file is not what the format demands, or uses a variant that this reader doesn't know. */
export class PstFormatError extends Error {
  override readonly name = 'PstFormatError';
  readonly code: GlobalErrCode;

  constructor(message: string, code: GlobalErrCode = GlobalErrCode.PARSE_PST_FILE_DAMAGED) {
    super(message);
    this.code = code;
  }
}

export function check(condition: unknown, problem: string): asserts condition {
  if (!condition) throw new PstFormatError(problem);
}

export function toError(thrown: unknown): Error {
  return thrown instanceof Error ? thrown : new Error(String(thrown), { cause: thrown });
}

/** Whether a thrown value comes from the operating system rather than from the file's content. */
export function isErrnoException(thrown: unknown): thrown is NodeJS.ErrnoException {
  const { code, errno }: Partial<NodeJS.ErrnoException> = Object(thrown);
  return typeof code === 'string' && typeof errno === 'number';
}

/** Reads something, or where the file is damaged, does what `recover` can still do. */
export function readOrRecover<T>(read: () => T, recover: (damage: Error) => T): T {
  try {
    return read();
  } catch (thrown) {
    if (isErrnoException(thrown)) throw thrown;
    return recover(toError(thrown));
  }
}
