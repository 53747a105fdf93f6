import {
  createCipheriv,
  createDecipheriv,
  createHmac,
  randomBytes,
  timingSafeEqual,
} from 'node:crypto';
import { freeBytes } from 'corvane-utils';

const blockLength = 16;
const ivLength = 16;
const tagLength = 32;

/** CBC alone would decrypt changed data to other text, so a keyed digest follows the ciphertext. */
const createTag = (key: Uint8Array, iv: Uint8Array) =>
  createHmac('sha256', createHmac('sha256', key).update('tag').digest()).update(iv);

/** Thrown for data that was changed, or encrypted with another key. */
export class NotIntactError extends Error {}

type Chunks = Iterable<Uint8Array> | AsyncIterable<Uint8Array>;

/** How many bytes `encryptChunks` makes of `size` bytes. */
export const getEncryptedSize = (size: number): number =>
  ivLength + (Math.floor(size / blockLength) + 1) * blockLength + tagLength;

/**
 * Encrypts chunk by chunk, in constant memory: the chunks are gone afterwards. The consumer may free
 * what this yields.
 */
export async function* encryptChunks(key: Uint8Array, input: Chunks): AsyncGenerator<Buffer> {
  const iv = randomBytes(ivLength);
  const cipher = createCipheriv('sm4-cbc', key, iv);
  const tag = createTag(key, iv);
  yield iv;
  for await (const chunk of input) {
    const encrypted = cipher.update(chunk);
    freeBytes(chunk);
    tag.update(encrypted);
    yield encrypted;
  }
  const last = cipher.final();
  tag.update(last);
  yield last;
  yield tag.digest();
}

/** Decrypts chunk by chunk. What it yields counts only if it ends without an error. */
export async function* decryptChunks(key: Uint8Array, input: Chunks): AsyncGenerator<Buffer> {
  let pending: Buffer = Buffer.alloc(0);
  let opened: ReturnType<typeof open> | undefined;
  const open = (iv: Buffer) => ({
    decipher: createDecipheriv('sm4-cbc', key, iv),
    tag: createTag(key, iv),
  });
  for await (const chunk of input) {
    pending = Buffer.concat([pending, chunk]);
    if (!opened && pending.length >= ivLength) {
      opened = open(pending.subarray(0, ivLength));
      pending = pending.subarray(ivLength);
    }
    if (!opened || pending.length <= tagLength) continue;
    const encrypted = pending.subarray(0, -tagLength);
    pending = pending.subarray(-tagLength);
    opened.tag.update(encrypted);
    yield opened.decipher.update(encrypted);
  }
  if (!opened || pending.length !== tagLength || !timingSafeEqual(opened.tag.digest(), pending)) {
    throw new NotIntactError('the encrypted data is not intact');
  }
  yield opened.decipher.final();
}

export function encryptBytes(key: Uint8Array, input: Uint8Array): Buffer {
  const iv = randomBytes(ivLength);
  const cipher = createCipheriv('sm4-cbc', key, iv);
  const encrypted = Buffer.concat([cipher.update(input), cipher.final()]);
  return Buffer.concat([iv, encrypted, createTag(key, iv).update(encrypted).digest()]);
}

export function decryptBytes(key: Uint8Array, input: Uint8Array): Buffer {
  const iv = input.subarray(0, ivLength);
  const encrypted = input.subarray(ivLength, -tagLength);
  const tag = input.subarray(-tagLength);
  if (
    input.length <= ivLength + tagLength ||
    !timingSafeEqual(createTag(key, iv).update(encrypted).digest(), tag)
  ) {
    throw new NotIntactError('the encrypted data is not intact');
  }
  const decipher = createDecipheriv('sm4-cbc', key, iv);
  return Buffer.concat([decipher.update(encrypted), decipher.final()]);
}
