import { type BasicError, type Err, err, GlobalErrCode } from 'corvane-err-utils';

export interface ExportError extends BasicError {
  /** Nothing of the mail has reached the file, so it can be tried again. */
  retryBeforeWrite?: { subject?: string };
}

export function retryable(error: BasicError, subject?: string): Err<ExportError> {
  return err({ ...error, retryBeforeWrite: { subject } });
}

export function exportCancelled(cause?: unknown): Err<BasicError> {
  return err({
    code: GlobalErrCode.DESKTOP_MAIL_EXPORT_CANCELLED,
    reason: 'Desktop mail export was cancelled before file commit',
    ...(cause !== undefined && { cause }),
  });
}

/** The `cause` field of an error record, for a thrown value that is an Error. */
export function causeOf(exception: unknown): { cause?: Error } {
  return exception instanceof Error ? { cause: exception } : {};
}
