import type { SerializedResult } from 'corvane-err-utils';

/** End-to-end encryption for the pages, which never get a user's key. */
export interface MailCryptoContract {
  methods: {
    /**
     * Where a page posts an attachment that is to be encrypted. The response is a serialised Result
     * of an `EncryptedFile`.
     */
    getEncryptionUrl(accountId: string): string;
    /** Encrypts a text that this computer keeps, so that no file holds it in the clear. */
    protectText(accountId: string, text: string): SerializedResult<string>;
    /** Returns nothing if the key that protected the text is gone. */
    unprotectText(accountId: string, protectedText: string): SerializedResult<string | undefined>;
  };
  events: Record<never, never>;
}

export interface EncryptedFile {
  /** Where the page fetches the encrypted file, once. */
  url: string;
  encryptKey: string;
}
