import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import type { HandleMailFailure } from 'corvane-mail-export';
import { getLogger } from '../../monitor/logger.ts';
import type { ExportError } from './exportErrors.ts';

const logger = getLogger('main.service.mailExport');

/** Resolves when the user continues the export, or when it is aborted. */
export type WaitForMailRetry = (mail: { subject?: string }) => Promise<void>;

const unexportableCodes: readonly string[] = [
  GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND,
  GlobalErrCode.MAIL_EXPORT_ENCRYPTED_MAIL_UNSUPPORTED,
  GlobalErrCode.ATTACHMENT_DOWNLOAD_DECRYPT_ATTACHMENT_CRYPTO_INFO_NOT_FOUND,
  GlobalErrCode.PST_WRITER_INVALID_MESSAGE,
];

const statusesOfOneMail = [400, 403, 404, 410, 422, 500];

/** Whether a failure points at the mail, and not at the network, the login or an outage. */
function isFaultOfMail({ code, httpStatus, resultCode }: BasicError): boolean {
  return (
    code === GlobalErrCode.PST_WRITER_INVALID_ATTACHMENT_SOURCE ||
    statusesOfOneMail.some(
      (status) => code === `http:${status}` || httpStatus === status || resultCode === status,
    )
  );
}

/**
 * Skips mail that can never be exported, and pauses for mail that may work later. A mail that
 * fails the same way after a pause is skipped, too, or the user could only cancel.
 */
export function createMailFailureHandler(
  waitForMailRetry: WaitForMailRetry,
  onSkip: (mail: { stableMimeId: string }) => void,
): HandleMailFailure {
  let lastPause: string | undefined;
  return async ({ item, error }) => {
    const { code, reason, retryBeforeWrite }: ExportError = error;
    const pause = JSON.stringify([item.jobId, item.stableMimeId, code, isFaultOfMail(error)]);
    const isLasting = retryBeforeWrite && isFaultOfMail(error) && pause === lastPause;
    if (isLasting || unexportableCodes.includes(code)) {
      logger.warn(`mail ${item.stableMimeId} is left out of the export. ${code}: ${reason}`);
      onSkip(item);
      return 'skip';
    }
    if (!retryBeforeWrite) return 'fail';
    logger.warn(`the export pauses at mail ${item.stableMimeId}. ${code}: ${reason}`);
    lastPause = pause;
    await waitForMailRetry(retryBeforeWrite);
    return 'retry';
  };
}
