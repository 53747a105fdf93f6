/*
 * Decrypts the keys, bodies and attachments of mails with the ciphers that the mails name. Each
 * method looks its cipher up through `find`, which gets the capability first, and then hands its
 * input to that cipher. A body takes two steps: `decryptKey` unwraps the content key, which
 * `decryptMailBody` then uses.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import type { MailCryptoCapability } from './createMailCryptoCapability.ts';

/** Decrypts what a mail names the algorithm of. */
export interface CryptoServiceApi {
  decryptKey(key: { algorithm: string; encryptedKey: string }): Promise<EitherResult<Uint8Array>>;
  decryptMailBody(body: {
    algorithm: string;
    key: Uint8Array;
    encryptedBody: string;
  }): Promise<EitherResult<string>>;
  decryptMailAttachment(file: {
    algorithm: string;
    key: Uint8Array;
    inputFilePath: string;
    outputFilePath: string;
  }): Promise<EitherResult<undefined>>;
}

/** `getCapability` unlocks the account's key when it is first needed. */
export function createCryptoServiceApi(
  getCapability: () => Promise<EitherResult<MailCryptoCapability>>,
): CryptoServiceApi {
  // The getter limits the search to one kind of cipher: `pkcs7` is found for a key, but is unknown
  // for a body.
  async function find<Cipher>(
    getCiphers: (capability: MailCryptoCapability) => Record<string, Cipher>,
    algorithm: string,
  ): Promise<EitherResult<Cipher>> {
    const capability = await getCapability();
    if (capability.isErr()) return capability;
    const ciphers = getCiphers(capability.value);
    // The name comes from the mail. Without the check for own properties, a name such as
    // `constructor` would find what every object inherits, and the call of its missing `decrypt`
    // would throw instead of returning an error.
    const found = Object.hasOwn(ciphers, algorithm) ? ciphers[algorithm] : undefined;
    if (found) return ok(found);
    const reason = 'the mail is encrypted with an algorithm that this client lacks';
    return err({ code: 'mail_crypto_unknown_algorithm', reason });
  }

  return {
    async decryptKey({ algorithm, encryptedKey }) {
      const found = await find(({ asymmetric }) => asymmetric, algorithm);
      return found.isErr() ? found : found.value.decrypt(encryptedKey);
    },
    async decryptMailBody({ algorithm, key, encryptedBody }) {
      const found = await find(({ symmetric }) => symmetric, algorithm);
      return found.isErr() ? found : found.value.decrypt(key, encryptedBody);
    },
    async decryptMailAttachment({ algorithm, key, inputFilePath, outputFilePath }) {
      const found = await find(({ file }) => file, algorithm);
      return found.isErr() ? found : found.value.decrypt(key, inputFilePath, outputFilePath);
    },
  };
}
