import type { EitherResult } from 'corvane-err-utils';
import type { SendUpload } from 'corvane-request-routes';
import { callBridge } from '#common/bridge/callBridge.ts';
import { norvo } from '../norvo.ts';

/** Has the main process encrypt an attachment, which the browser streams to it from the disk. */
export async function encryptAttachment(
  accountId: string,
): Promise<EitherResult<{ encryptKey: string; send: SendUpload }>> {
  const key = await callBridge(norvo.mailCrypto.createAttachmentKey(accountId));
  return key.applyOnOk((encryptKey) => ({
    encryptKey,
    async send(upload, file, { onProgress, signal }) {
      let unsubscribe: (() => void) | undefined;
      try {
        const url = await norvo.mailCrypto.getEncryptionUrl(accountId, encryptKey, upload);
        unsubscribe = norvo.mailCrypto.on('uploadProgress', (_event, encryptionUrl, sentBytes) => {
          if (encryptionUrl === url) onProgress(Math.min(sentBytes, file.size));
        });
        // Without its type, which would make the browser request permission first.
        const response = await fetch(url, { method: 'POST', body: file.slice(), signal });
        return { status: response.status, text: await response.text() };
      } catch (cause) {
        if (!signal.aborted) console.error('An encrypted upload failed.', cause);
        return { status: 0, text: '' };
      } finally {
        unsubscribe?.();
      }
    },
  }));
}
