import { type BasicError, type Err, err, GlobalErrCode } from 'corvane-err-utils';
import type { TFunction } from 'i18next';

/** The error of a file dialog that did not open, with a sentence for the user if they can help it. */
export function fileDialogFailure(cause: unknown, t: TFunction): Err<BasicError> {
  const isProgramMissing = cause instanceof Error && 'code' in cause && cause.code === 'ENOENT';
  return err({
    code: GlobalErrCode.IO_ACCESS_FILE_ERROR,
    reason: 'Failed to open the file dialog.',
    cause,
    ...(isProgramMissing && { message: t('desktop.fileDialog.programMissing') }),
  });
}
