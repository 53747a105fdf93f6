import type { LocalFileSnapshot } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { callBridge } from '#common/bridge/callBridge.ts';
import { norvo } from '../../norvo.ts';

/** A file as it lies on the disk. */
export interface EncryptedFile {
  protectedKey: string;
  encrypted: Blob;
}

const name = 'AES-GCM';
const tagSize = 16;
/** The page stays responsive while it encrypts a large file. Chunks of 4 MB blocked it for 100 ms each. */
const chunkSize = 256 * 1024;

/** Each file has a key of its own, so that no two chunks share both key and IV. */
function getChunkAlgorithm(index: number): AesGcmParams {
  const iv = new Uint8Array(12);
  new DataView(iv.buffer).setUint32(0, index);
  return { name, iv };
}

const fail = (cause: unknown) =>
  err({
    code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED,
    reason: 'A stored attachment cannot be encrypted or decrypted.',
    cause,
  });

export async function encryptFile(
  content: NonNullable<LocalFileSnapshot['content']>,
): Promise<EitherResult<EncryptedFile>> {
  try {
    const key = await crypto.subtle.generateKey({ name, length: 256 }, true, [
      'encrypt',
      'decrypt',
    ]);
    const exported = JSON.stringify(await crypto.subtle.exportKey('jwk', key));
    const protectedKey = await callBridge(norvo.mailCrypto.protectText(exported));
    if (protectedKey.isErr()) return protectedKey;
    const file = new Blob([content]);
    const chunks: Blob[] = [];
    for (let start = 0; start < file.size; start += chunkSize) {
      const chunk = await file.slice(start, start + chunkSize).arrayBuffer();
      const algorithm = getChunkAlgorithm(chunks.length);
      chunks.push(new Blob([await crypto.subtle.encrypt(algorithm, key, chunk)]));
    }
    return ok({ protectedKey: protectedKey.value, encrypted: new Blob(chunks) });
  } catch (cause) {
    return fail(cause);
  }
}

export async function decryptFile(
  accountId: string,
  { protectedKey, encrypted }: EncryptedFile,
): Promise<EitherResult<Uint8Array<ArrayBuffer>>> {
  try {
    const exported = await callBridge(norvo.mailCrypto.unprotectText(accountId, protectedKey));
    if (exported.isErr()) return exported;
    const jwk: JsonWebKey = JSON.parse(exported.value ?? '');
    const key = await crypto.subtle.importKey('jwk', jwk, name, false, ['decrypt']);
    const count = Math.ceil(encrypted.size / (chunkSize + tagSize));
    const content = new Uint8Array(encrypted.size - count * tagSize);
    for (let index = 0; index < count; index += 1) {
      const start = index * (chunkSize + tagSize);
      const chunk = await encrypted.slice(start, start + chunkSize + tagSize).arrayBuffer();
      const decrypted = await crypto.subtle.decrypt(getChunkAlgorithm(index), key, chunk);
      content.set(new Uint8Array(decrypted), index * chunkSize);
    }
    return ok(content);
  } catch (cause) {
    return fail(cause);
  }
}
