/*
 * Turns the error of a failed attachment into a translated message. The checks run from the
 * specific to the general: a missing file, then codes with a fixed text, then limits that need a
 * number, and last the error's own message.
 */
import type { ComposeAttachment } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import type { ParseKeys, TFunction } from 'i18next';
import { uploadFailureKey } from '#web/service/attachmentAccess/uploadFailureKey.ts';

const messageKeys: Partial<Record<string, ParseKeys>> = {
  [GlobalErrCode.ATTACHMENT_UPLOAD_INVALID_EXT]: 'upload.error.invalid.ext',
  [GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_DRIVE_FULL]: 'upload.error.station.full',
};

type Failure = Pick<ComposeAttachment, 'error' | 'canRetry'>;

/** The mail never had the file, such as one that a mail link names, or has lost it. */
export const isMissingFile = ({ error, canRetry }: Failure) =>
  error?.code === GlobalErrCode.ATTACHMENT_LOCAL_FILE_READ_FAILED && !canRetry;

export function getErrorText(failure: Failure, t: TFunction): string {
  const { error } = failure;
  if (isMissingFile(failure)) return t('upload.error.not.attached');
  // The table goes first; uploadFailureKey is asked only about codes that it lacks. Without an
  // error the key stays undefined.
  const key = error && (messageKeys[error.code] ?? uploadFailureKey(error));
  if (key) return t(key);
  const limit = error?.sizeLimit && convertFileSizeToDisplayString(error.sizeLimit);
  // A limit text is used only if the error carries the number. Otherwise the case breaks off and
  // falls back to the message below.
  switch (error?.code) {
    case GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_SIZE_EXCEEDED:
    case GlobalErrCode.ATTACHMENT_UPLOAD_FROM_EXTERNAL_RESOURCE_URL_ATTACHMENT_SIZE_EXCEEDED:
      if (limit) return t('upload.error.queue.size.limit', { limit });
      break;
    case GlobalErrCode.ATTACHMENT_UPLOAD_SINGLE_BIG_ATTACHMENT_SIZE_EXCEEDED:
      if (limit) return t('upload.error.single.size.limit', { limit });
      break;
    case GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_COUNT_EXCEEDED:
    case GlobalErrCode.ATTACHMENT_UPLOAD_FROM_EXTERNAL_RESOURCE_URL_ATTACHMENT_COUNT_EXCEEDED:
      if (error.countLimit) return t('upload.error.queue.count.limit', { limit: error.countLimit });
  }
  // `||` rather than `??`, so that an empty message gives the general text too.
  return error?.message || t('misctext.upload.failed');
}
