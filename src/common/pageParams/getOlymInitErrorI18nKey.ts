import { GlobalErrCode } from 'corvane-err-utils';

const engineKey = 'desktop.login.olym.engine';

/** What can keep the encryption of an account's mail from starting. */
export const olymInitErrorI18nKeys: Readonly<Record<string, string>> = {
  [GlobalErrCode.LOGIN_OLYM_SERVER_URL_IS_EMPTY]: 'desktop.login.olym.serverUrl',
  [GlobalErrCode.CRYPTO_CREATE_ENGINE_ERROR]: engineKey,
  [GlobalErrCode.DESKTOP_GET_UID_ERROR]: engineKey,
  [GlobalErrCode.DESKTOP_GET_DEVICE_ID_ERROR]: engineKey,
  [GlobalErrCode.CRYPTO_INIT_GET_OTP_SECRET_ERROR]: 'desktop.login.olym.password',
  [GlobalErrCode.CRYPTO_INIT_GENERATE_TOTP_ERROR]: 'desktop.login.olym.password',
};

/** The text for such a failure; undefined for any other. */
export const getOlymInitErrorI18nKey = (code: string): string | undefined =>
  olymInitErrorI18nKeys[code];
