import {
  type BasicError,
  GlobalErrCode,
  isConnectionLost,
  isSignedOut,
  isTokenRefused,
} from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';

const keys: Partial<Record<string, ParseKeys>> = {
  [GlobalErrCode.ATTACHMENT_LOCAL_FILE_READ_FAILED]: 'upload.error.unreadable',
  [GlobalErrCode.ATTACHMENT_UPLOAD_ACCESS_DENIED]: 'iam.operation.denied.tooltip',
  [GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_SIZE_IS_ZERO]: 'upload.error.size.is.zero',
  [GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_DATA_TOO_BIG]: 'upload.error.too.big',
  [GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_DRIVE_FULL]: 'drive.upload.full',
  [GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_QPS_EXCEEDING]: 'upload.error.busy',
  [GlobalErrCode.ATTACHMENT_UPLOAD_BLOCKED]: 'upload.error.blocked',
};

const tooLarge = 413;

/** Why a file wasn't uploaded, if the user can do something about it. */
export function uploadFailureKey(error: BasicError): ParseKeys | undefined {
  if (error.httpStatus === tooLarge) return 'upload.error.too.big';
  if (isSignedOut(error) || isTokenRefused(error)) return 'mail.account.settings.reauthRequired';
  return keys[error.code] ?? (isConnectionLost(error) ? 'errorResult.offline' : undefined);
}
