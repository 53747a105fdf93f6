/*
 * Finds out from a mail's extData how its body is encrypted, and opens it in two steps: the crypto
 * service first unwraps the body's key, then decrypts the body with it. Mails without a body or
 * without encryption pass through as they are. An account without encryption uses the same
 * parsing, but only to refuse.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import { jsonParse } from 'corvane-spec';
import { z } from 'zod';
import { smimeBodyCryptoKey } from '../mailCache/index.ts';
import type { CryptoServiceApi } from './cryptoServiceApi.ts';

const bodyCryptoInfo = z.object({
  algorithm: z.string().min(1),
  /** The body's key, wrapped for the readers. */
  keyInfo: z.object({ type: z.string(), encryptedKey: z.string() }),
});
export type MailBodyCryptoInfo = z.output<typeof bodyCryptoInfo>;

const plainInfo = z.object({ algorithm: z.literal('plain') });

/** How a mail's body is encrypted; undefined for a plain one. */
export function getMailBodyCryptoInfo(
  extData: CoreApiMail['extData'],
): EitherResult<MailBodyCryptoInfo | undefined> {
  const json = extData?.[smimeBodyCryptoKey];
  if (json === undefined) return ok(undefined);
  // A value that is no string or no JSON ends in the error below and is not taken for a plain
  // mail.
  const parsed = typeof json === 'string' ? jsonParse(json) : undefined;
  if (parsed?.isOk()) {
    // Has to come before the full schema, which would reject a plain mail for its missing keyInfo.
    if (plainInfo.safeParse(parsed.value).success) return ok(undefined);
    const info = bodyCryptoInfo.safeParse(parsed.value);
    if (info.success) return ok(info.data);
  }
  return err({
    code: GlobalErrCode.MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR,
    reason: 'parse mail body crypto info error',
  });
}

/**
 * Also the answer when the crypto info can't be parsed: refuseEncryptedMail compares `.value` with
 * undefined, and an error's value isn't undefined either.
 */
export const unsupportedEncryptionError = {
  code: 'mail_crypto_unsupported',
  reason: 'this edition has no encrypted mail',
};

/** What an account without encryption does with a mail that it can't read. */
export const refuseEncryptedMail = async <Mail extends Pick<CoreApiMail, 'extData' | 'bodyHTML'>>(
  mail: Mail,
): Promise<EitherResult<Mail>> =>
  mail.bodyHTML && getMailBodyCryptoInfo(mail.extData).value !== undefined
    ? err(unsupportedEncryptionError)
    : ok(mail);

/** The mail with its body as plain text, which may be shown but never stored. */
export async function decryptCoreAPIMailData<
  Mail extends Pick<CoreApiMail, 'extData' | 'bodyHTML'>,
>({
  cryptoServiceApi,
  source,
}: {
  cryptoServiceApi: Pick<CryptoServiceApi, 'decryptKey' | 'decryptMailBody'>;
  source: Mail;
}): Promise<EitherResult<Mail>> {
  const { bodyHTML: encryptedBody, extData } = source;
  // Without a body, even broken crypto info does no harm, because it isn't read.
  if (!encryptedBody) return ok(source);
  const info = getMailBodyCryptoInfo(extData);
  if (info.isErr()) return info;
  if (!info.value) return ok(source);
  const { algorithm, keyInfo } = info.value;

  const { type, encryptedKey } = keyInfo;
  // `type` is the algorithm that wrapped the key; `algorithm` is the one for the body and is used
  // only below.
  const key = await cryptoServiceApi.decryptKey({ algorithm: type, encryptedKey });
  if (key.isErr()) {
    return err({
      code: GlobalErrCode.MAIL_DECRYPT_BODY_DECRYPT_ENCRPTEDKEY_ERROR,
      reason: 'decrypt encrypted key failed',
      cause: key.value,
    });
  }
  const body = await cryptoServiceApi.decryptMailBody({
    algorithm,
    key: key.value,
    encryptedBody,
  });
  if (body.isErr()) {
    return err({
      code: GlobalErrCode.MAIL_DECRYPT_BODY_ERROR,
      reason: 'decrypt mail body failed',
      cause: body.value,
    });
  }
  // The source keeps its encrypted body. The copy still carries the extData that describes the
  // encryption, so it must not be passed in here a second time.
  return ok({ ...source, bodyHTML: body.value });
}
