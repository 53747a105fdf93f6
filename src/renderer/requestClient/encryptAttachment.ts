import {
  deserializeResult,
  type EitherResult,
  err,
  GlobalErrCode,
  ok,
  type SerializedResult,
} from 'corvane-err-utils';
import type { EncryptedFile } from '#common/bridge/mailCrypto.ts';
import { norvo } from '../norvo.ts';

/** Has the main process encrypt a file. The browser streams both ways, from disk to disk. */
export async function encryptAttachment(
  accountId: string,
  file: File,
): Promise<EitherResult<{ file: Blob; encryptKey: string }>> {
  try {
    const url = await norvo.mailCrypto.getEncryptionUrl(accountId);
    // Without its type, which would make the browser request permission first.
    const response = await fetch(url, { method: 'POST', body: file.slice() });
    const result: SerializedResult<EncryptedFile> = await response.json();
    const encrypted = deserializeResult(result);
    if (encrypted.isErr()) return encrypted;
    const content = await fetch(encrypted.value.url);
    return ok({ file: await content.blob(), encryptKey: encrypted.value.encryptKey });
  } catch (cause) {
    const reason = 'An attachment could not be passed to the main process.';
    return err({ code: GlobalErrCode.CRYPTO_ENCRYPT_FILE_ERROR, reason, cause });
  }
}
