/*
 * Puts the functions of the crypto API behind three tables, so that a cipher can be picked by the
 * algorithm name in a mail. The text and key ciphers convert between the API's bytes and Base64,
 * while the file ciphers are its own functions, passed on as they are. Failures pass through
 * unconverted.
 */
import type { EitherResult } from 'corvane-err-utils';
import type { Content } from 'corvane-olym-crypto-sdk';
import type { OLYMCryptoApi } from './createOLYMCryptoService.ts';

type FileOperation = (
  key: Uint8Array,
  inputFilePath: string,
  outputFilePath: string,
) => Promise<EitherResult<undefined>>;

/** The ciphers of protected mail, by the names that mails give them. Encrypted data is Base64. */
export interface MailCryptoCapability {
  symmetric: Record<
    string,
    {
      encrypt(key: Uint8Array, text: string): EitherResult<string>;
      decrypt(key: Uint8Array, encrypted: string): EitherResult<string>;
    }
  >;
  asymmetric: Record<
    string,
    {
      /**
       * One envelope serves the whole list, which holds user ids, not email addresses.
       */
      encrypt(input: Uint8Array, recipientList: readonly string[]): Promise<EitherResult<string>>;
      /**
       * Takes no key, since the API already works with the account's unlocked one.
       */
      decrypt(encrypted: string): EitherResult<Uint8Array>;
    }
  >;
  file: Record<
    string,
    {
      encrypt: FileOperation;
      /** Encrypts like `encrypt`, while the file passes. */
      encryptContent(key: Uint8Array, content: Content): Promise<EitherResult<Content>>;
      decrypt: FileOperation;
    }
  >;
}

const toBase64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64');
/**
 * Node skips characters that aren't Base64 instead of throwing, so damaged text only fails in the
 * cipher, if at all.
 */
const fromBase64 = (text: string) => Buffer.from(text, 'base64');

export function createMailCryptoCapabilityFromOLYMCrypto(api: OLYMCryptoApi): MailCryptoCapability {
  return {
    symmetric: {
      'sm4-cbc': {
        // The text is encrypted as UTF-8, which `decrypt` assumes when it turns the bytes back
        // into a string.
        encrypt: (key, text) => api.sm4CBCEncrypt(key, Buffer.from(text)).applyOnOk(toBase64),
        decrypt: (key, encrypted) =>
          api
            .sm4CBCDecrypt(key, fromBase64(encrypted))
            .applyOnOk((bytes) => Buffer.from(bytes).toString()),
      },
    },
    asymmetric: {
      pkcs7: {
        encrypt: async (input, recipientList) =>
          (await api.sm9EncryptWithPKCS7Envelope(recipientList, input)).applyOnOk(
            ({ encryptedData }) => toBase64(encryptedData),
          ),
        decrypt: (encrypted) =>
          api
            .sm9DecryptWithPKCS7Envelope(fromBase64(encrypted))
            .applyOnOk(({ decryptedData }) => decryptedData),
      },
    },
    file: {
      'sm4-cbc': {
        encrypt: api.sm4CBCEncryptFileWithPKCS7Envelope,
        encryptContent: api.sm4CBCEncryptContentWithPKCS7Envelope,
        decrypt: api.sm4CBCDecryptFileWithPKCS7Envelope,
      },
    },
  };
}
