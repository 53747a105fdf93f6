import {
  type BasicError,
  GlobalErrCode,
  isBasicErrorType,
  isDiskFull,
  isServiceUnreachable,
} from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import { getOlymInitErrorI18nKey, LoginErrorI18nKeys } from './loginErrorI18nKeys.ts';

const findTextKey = (code: string) => getOlymInitErrorI18nKey(code) ?? LoginErrorI18nKeys[code];

/** Says to a user why a login has failed, with the code that support requests. */
export function describeLoginError(
  error: BasicError,
  t: TFunction,
): { code: string; message: string } {
  if (isDiskFull(error)) {
    return {
      code: GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE,
      message: t('desktop.init.user.db.failed'),
    };
  }
  const telling = findTellingError(error);
  const { code } = telling;
  const unreachableKey = isClockSuspect(telling)
    ? 'prompt.error.clock'
    : 'prompt.error.network.timeout';
  const key = isServiceUnreachable(telling)
    ? unreachableKey
    : (findTextKey(code) ?? 'desktop.login.loginfailed');
  return { code, message: t(key) };
}

/** Whether the certificate of a service is not valid on the date that this computer has. */
function isClockSuspect(error: BasicError): boolean {
  return [error, ...getAttempts(error)].some(
    ({ cause }) =>
      cause instanceof Object &&
      'code' in cause &&
      (cause.code === 'CERT_NOT_YET_VALID' || cause.code === 'CERT_HAS_EXPIRED'),
  );
}

/** The errors of the URLs that were queried, if there were several. */
function getAttempts(error: BasicError): BasicError[] {
  const attempts = 'allErrors' in error && Array.isArray(error.allErrors) ? error.allErrors : [];
  return attempts.filter(isBasicErrorType);
}

/**
 * Of several URLs that were queried, the last one often does not exist at all: what a service has
 * responded says more. Otherwise the error's own cause does, where only that one has a text.
 */
function findTellingError(error: BasicError): BasicError {
  const responded = getAttempts(error).find((attempt) => !isServiceUnreachable(attempt));
  if (responded) return responded;
  const { code, cause } = error;
  const hasText = findTextKey(code) !== undefined || isServiceUnreachable(error);
  return !hasText && isBasicErrorType(cause) ? findTellingError(cause) : error;
}
