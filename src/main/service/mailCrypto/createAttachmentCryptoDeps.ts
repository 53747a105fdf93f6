/*
 * Turns the encrypted stream of an attachment into a decrypted one by way of two files in a
 * temporary directory. The crypto info decides the path: an error is returned, an attachment
 * without info is streamed as it is, and any other is downloaded, decrypted from file to file and
 * opened for reading. Each such call has a directory of its own, so parallel downloads can't
 * overwrite each other's files.
 */
import { createWriteStream } from 'node:fs';
import { mkdtemp, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { messageOf } from '../../utils/exceptions.ts';
import type { AttachmentCryptoDeps } from '../attachment/index.ts';
import type {
  createAttachmentCryptoApi,
  createGetAttachmentCryptoInfoAPI,
} from './attachmentCrypto.ts';

/**
 * Streams encrypted attachments decrypted. The whole file is checked first, so that nothing of a
 * changed one is ever read; the decrypted file loses its name before its first byte is.
 */
export function createAttachmentCryptoDeps(
  mailCrypto: {
    getAttachmentCryptoInfo: ReturnType<typeof createGetAttachmentCryptoInfoAPI>;
    decryptAttachment: ReturnType<typeof createAttachmentCryptoApi>['decrypt'];
  },
  tempDir: string,
): AttachmentCryptoDeps {
  return {
    async getDecryptedAttachmentStream({ mail, attachment, control, getEncryptedStream }) {
      const cryptoInfo = await mailCrypto.getAttachmentCryptoInfo(mail, attachment);
      if (cryptoInfo.isErr()) return cryptoInfo;
      if (!cryptoInfo.value) return getEncryptedStream(mail, attachment, control);

      // Stays undefined if `mkdtemp` itself fails, so that `finally` has nothing to delete.
      let directory: string | undefined;
      try {
        directory = await mkdtemp(join(tempDir, 'corvane-attachment-'));
        const inputFilePath = join(directory, 'encrypted');
        const outputFilePath = join(directory, 'decrypted');
        const encrypted = await getEncryptedStream(mail, attachment, control);
        if (encrypted.isErr()) return encrypted;
        await pipeline(encrypted.value, createWriteStream(inputFilePath));
        const files = { inputFilePath, outputFilePath, cryptoInfo: cryptoInfo.value };
        const decrypted = await mailCrypto.decryptAttachment(files);
        if (decrypted.isErr()) return decrypted;
        // The file has to be open before `finally` deletes the directory. A stream made from the
        // path alone would open it later and could find it gone. The stream closes the handle when
        // it ends or is destroyed.
        return ok((await open(outputFilePath)).createReadStream());
      } catch (cause) {
        // A lost connection or a full disk says nothing about the attachment.
        const reason = `downloading an encrypted attachment failed: ${messageOf(cause)}`;
        return err({ code: GlobalErrCode.DOWNLOAD_FILE_FROM_REMOTE_FAILED, reason, cause });
      } finally {
        if (directory) await rm(directory, { recursive: true, force: true });
      }
    },
  };
}
