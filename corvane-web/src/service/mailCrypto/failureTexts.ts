import type { ParseKeys } from 'i18next';

interface FailureText {
  key: ParseKeys;
  /** Whether the same mail may be readable, or be sent, a little later. */
  canRetry?: true;
}

const engineFailure: FailureText = { key: 'mail.crypto.engine', canRetry: true };
const damaged: FailureText = { key: 'mail.crypto.damaged' };

/** Why an end-to-end encrypted mail can't be read or written, by the code of the failure. */
export const mailCryptoFailureTexts: Readonly<Record<string, FailureText | undefined>> = {
  mail_crypto_wrong_password: { key: 'mail.crypto.password.wrong', canRetry: true },
  mail_crypto_used_password: { key: 'mail.crypto.password.used', canRetry: true },
  mail_crypto_expired_password: { key: 'mail.crypto.password.expired', canRetry: true },
  mail_crypto_no_key: { key: 'mail.crypto.key.missing', canRetry: true },
  mail_crypto_expired_key: { key: 'mail.crypto.key.expired', canRetry: true },
  // A new key may have been issued for this mail moments ago.
  mail_crypto_other_key: { key: 'mail.crypto.key.other', canRetry: true },
  mail_crypto_key_server_unreachable: { key: 'mail.crypto.keyServer', canRetry: true },
  mail_crypto_key_failure: engineFailure,
  mail_crypto_unknown_algorithm: { key: 'mail.crypto.algorithm' },
  mail_crypto_unsupported: { key: 'mail.crypto.unsupported' },
  mail_crypto_plain_content: { key: 'mail.crypto.plainContent' },
  mail_crypto_too_many_recipients: { key: 'mail.crypto.tooManyRecipients' },
  mail_crypto_invalid_mail: engineFailure,
  CRYPTO_INIT_GET_OTP_SECRET_ERROR: { key: 'mail.crypto.password.none', canRetry: true },
  CRYPTO_INIT_GENERATE_TOTP_ERROR: engineFailure,
  CRYPTO_CREATE_ENGINE_ERROR: engineFailure,
  CRYPTO_SM4_ENCRYPT_ERROR: engineFailure,
  CRYPTO_ENCRYPT_FILE_ERROR: engineFailure,
  MAIL_ENCRYPT_GENERATE_RANDOM_BYTES_ERROR: engineFailure,
  CRYPTO_SM4_DECRYPT_ERROR: damaged,
  CRYPTO_DECRYPT_FILE_ERROR: damaged,
  MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR: damaged,
  ATTACHMENT_DOWNLOAD_PARSE_CRYPTO_INFO_ERROR: damaged,
  ATTACHMENT_DOWNLOAD_DECRYPT_ATTACHMENT_CRYPTO_INFO_NOT_FOUND: damaged,
  ATTACHMENT_DOWNLOAD_NOT_FOUND_CRYPTO_KEY: damaged,
  ATTACHMENT_DOWNLOAD_DECRYPT_KEYS_FAILED: engineFailure,
};
