import type { SerializedResult } from 'corvane-err-utils';
import type { UploadRequest } from 'corvane-request-routes';

/** End-to-end encryption for the pages, which never get a user's key. */
export interface MailCryptoContract {
  methods: {
    /** Creates the key for one attachment. */
    createAttachmentKey(accountId: string): SerializedResult<string>;
    /**
     * Where a page posts an attachment for it to be encrypted on its way to `upload`. The response is
     * the one of the service.
     */
    getEncryptionUrl(accountId: string, encryptKey: string, upload: UploadRequest): string;
    /**
     * Encrypts a text that this computer keeps, so that no file holds it in the clear. Needs no account,
     * whose sign-in can expire while its user is writing.
     */
    protectText(text: string): SerializedResult<string>;
    /** Returns nothing if the key that protected the text is gone. */
    unprotectText(accountId: string, protectedText: string): SerializedResult<string | undefined>;
  };
  events: {
    /** How many bytes of the attachment that was posted to `encryptionUrl` have left. */
    uploadProgress: [encryptionUrl: string, sentBytes: number];
  };
}
