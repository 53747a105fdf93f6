import { type BasicError, type Err, err, GlobalErrCode, isDiskFull } from 'corvane-err-utils';

/** The failure of a step whose file operation has failed; a full disk is reported as such. */
export function fileSystemFailure(reason: string, cause: BasicError): Err {
  return err({
    code: isDiskFull(cause)
      ? GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INSUFFICIENT_SPACE
      : GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_FILE_SYSTEM_OPERATION_FAILED,
    reason,
    cause,
  });
}
