/*
 * Assigns translation keys to the error codes of failed logins, in two tables. describeLoginError
 * asks getOlymInitErrorI18nKey first, then LoginErrorI18nKeys, and takes a general text if neither
 * knows the code. An entry also affects which error is reported: for a code without one, the
 * error's cause may be described instead, so adding a code here can hide a more precise cause.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';

/**
 * ParseKeys lets the compiler check the texts against the resources declared for i18next. The
 * codes are plain strings, so a lookup can give undefined and callers need a fallback.
 */
type TextKeys = Readonly<Record<string, ParseKeys>>;

/** The text that explains why a login failed, by error code. */
export const LoginErrorI18nKeys: TextKeys = {
  [GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_TOKEN_IS_EMPTY]: 'desktop.login.refreshtoken.empty',
  [GlobalErrCode.AUTH_GET_LASTEST_LOGIN_USER_ERROR]:
    'desktop.login.get.lastest.login.userinfo.error',
  [GlobalErrCode.AUTH_GET_REFRESH_TOKEN_FROM_LOCAL_ERROR]:
    'desktop.login.get.refreshtoken.from.localstorage.failed',
  [GlobalErrCode.AUTH_AUTODISCOVER_FAILED]: 'misctext.login.autodiscover.failed',
  [GlobalErrCode.AUTH_AUTODISCOVER_UNSUPPORTED_AUTH_TYPE]: 'desktop.login.unsupported.authtype',
  [GlobalErrCode.AUTH_AUTODISCOVER_HAS_EMPTY_SERVER_URL]:
    'desktop.login.autodiscover.emptyserverurl',
  [GlobalErrCode.AUTH_LOGIN_WITH_TOKEN_FAILED]: 'desktop.login.with.token.failed',
  [GlobalErrCode.AUTH_UNKNOWN_ERROR]: 'desktop.login.unknown.error',
  [GlobalErrCode.AUTH_STATE_MISMATCH]: 'desktop.login.oauth.state.mismatch',
  [GlobalErrCode.AUTH_AUTHCODE_GET_ACCESSTOKEN_FAILED]:
    'desktop.login.oauth.get.accesstoken.failed',
  [GlobalErrCode.LOGIN_GET_ACCOUNT_INFO_FAILED]: 'desktop.login.get.loginuserinfo.failed',
  [GlobalErrCode.LOGIN_INIT_USER_DB_FAILED]: 'desktop.init.user.db.failed',
  [GlobalErrCode.AUTH_STATUS_ERROR]: 'desktop.login.oauth.status.error',
  [GlobalErrCode.AUTODISCOVER_RESPONSE_ERROR]: 'misctext.login.autodiscover.failed',
  [GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR]: 'prompt.error.network.timeout',
  [GlobalErrCode.REQUEST_TIMEOUT]: 'prompt.error.network.timeout',
  [GlobalErrCode.LOGIN_INIT_GET_REFRESH_TOKEN_FAILED]:
    'desktop.login.get.refreshtoken.from.localstorage.failed',
};

/**
 * Shared by three codes below: the user reads the same sentence for each, and the code returned
 * beside it tells them apart.
 */
const engineKey = 'desktop.login.olym.engine';

/** What can keep the encryption of an account's mail from starting. */
const olymInitErrorI18nKeys: TextKeys = {
  [GlobalErrCode.LOGIN_OLYM_SERVER_URL_IS_EMPTY]: 'desktop.login.olym.serverUrl',
  [GlobalErrCode.CRYPTO_CREATE_ENGINE_ERROR]: engineKey,
  [GlobalErrCode.DESKTOP_GET_UID_ERROR]: engineKey,
  [GlobalErrCode.DESKTOP_GET_DEVICE_ID_ERROR]: engineKey,
  [GlobalErrCode.CRYPTO_INIT_GET_OTP_SECRET_ERROR]: 'desktop.login.olym.password',
  [GlobalErrCode.CRYPTO_INIT_GENERATE_TOTP_ERROR]: 'desktop.login.olym.password',
};

/** The text for such a failure; undefined for any other. */
export const getOlymInitErrorI18nKey = (code: string) => olymInitErrorI18nKeys[code];
