import {
  type BasicError,
  GlobalErrCode,
  isBasicErrorType,
  isDiskFull,
  isServiceUnreachable,
} from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import { getOlymInitErrorI18nKey, LoginErrorI18nKeys } from '#common/pageParams/index.ts';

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
  const key = isServiceUnreachable(telling)
    ? 'prompt.error.network.timeout'
    : (findTextKey(code) ?? 'desktop.login.loginfailed');
  return { code, message: t(key) };
}

/**
 * Of several URLs that were queried, the last one often does not exist at all: what a service has
 * responded says more. Otherwise the error's own cause does, where only that one has a text.
 */
function findTellingError(error: BasicError): BasicError {
  const attempts = 'allErrors' in error && Array.isArray(error.allErrors) ? error.allErrors : [];
  const responded = attempts
    .filter(isBasicErrorType)
    .find((attempt) => !isServiceUnreachable(attempt));
  if (responded) return responded;
  const { code, cause } = error;
  const hasText = findTextKey(code) !== undefined || isServiceUnreachable(error);
  return !hasText && isBasicErrorType(cause) ? findTellingError(cause) : error;
}
