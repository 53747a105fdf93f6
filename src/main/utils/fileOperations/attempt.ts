import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isDiskFull,
  ok,
} from 'corvane-err-utils';

/** Why a file operation failed, with the system's own error where there was one. */
export interface FileOperationError extends BasicError {
  errnoException?: NodeJS.ErrnoException;
}

export type FileResult<T> = EitherResult<T, FileOperationError>;

interface FailureForm {
  code: GlobalErrCode;
  reason: string;
  /** Report a full disk as such, in place of `code`. */
  known?: boolean;
  /** Hand the exception on as `cause`. */
  withCause?: boolean;
}

/** Runs a file-system call and turns an exception into a file-operation error. */
export async function attempt<T>(
  failure: FailureForm,
  operation: () => T | Promise<T>,
): Promise<FileResult<T>> {
  try {
    return ok(await operation());
  } catch (exception) {
    return err(fileOperationError(failure, exception));
  }
}

export function fileOperationError(
  { code, reason, known, withCause }: FailureForm,
  exception: unknown,
): FileOperationError {
  return {
    code: (known && getKnownFileOperationErrorCode(exception)) || code,
    reason,
    ...(isErrnoException(exception) && { errnoException: exception }),
    ...(withCause && { cause: exception }),
  };
}

/** The code that describes a system error more closely than "it failed", where there is one. */
export function getKnownFileOperationErrorCode(exception: unknown): GlobalErrCode | undefined {
  return isDiskFull(exception) ? GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE : undefined;
}

/** Whether an exception says that the path does not exist. */
export function isMissing(exception: unknown): boolean {
  return isErrnoException(exception) && exception.code === 'ENOENT';
}

function isErrnoException(exception: unknown): exception is NodeJS.ErrnoException {
  return exception instanceof Error && 'code' in exception && 'syscall' in exception;
}
