/*
 * Encrypts data once under a random content key and wraps that key separately for each recipient,
 * so that one envelope serves several users. Each wrapping key comes from an X25519 agreement
 * between a key pair made for this envelope and the recipient's key. Decryption repeats the
 * agreement from the other side and tries the wrapped keys in turn until one opens.
 */
import {
  createPrivateKey,
  createPublicKey,
  diffieHellman,
  generateKeyPairSync,
  hkdfSync,
  type KeyObject,
  randomBytes,
} from 'node:crypto';
import { z } from 'zod';
import { decryptBytes, encryptBytes, NotIntactError } from './sm4.ts';

const keyLength = 16;

/** The wrapped keys name nobody, so that a blind copy stays one. */
const envelope = z.object({
  ephemeralKey: z.base64(),
  wrappedKeys: z.array(z.base64()),
  content: z.base64(),
});

/** Encrypts for the owners of X25519 public keys, given as SPKI in Base64. */
export function encryptForUsers(publicKeys: readonly string[], input: Uint8Array): Buffer {
  const ephemeral = generateKeyPairSync('x25519');
  const ephemeralKey = ephemeral.publicKey.export({ type: 'spki', format: 'der' });
  const contentKey = randomBytes(keyLength);
  const wrappedKeys = publicKeys.map((each) => {
    const publicKey = readPublicKey(each);
    const wrappingKey = deriveKey(ephemeral.privateKey, publicKey, ephemeralKey);
    return encryptBytes(wrappingKey, contentKey).toString('base64');
  });
  const content = encryptBytes(contentKey, input).toString('base64');
  return Buffer.from(
    JSON.stringify({ ephemeralKey: ephemeralKey.toString('base64'), wrappedKeys, content }),
  );
}

/** Decrypts with an X25519 private key, given as PKCS#8. */
export function decryptForUser(privateKey: Buffer, input: Uint8Array): Buffer {
  const { ephemeralKey, wrappedKeys, content } = envelope.parse(
    JSON.parse(Buffer.from(input).toString()),
  );
  // The salt must be the same DER bytes that `encryptForUsers` exported; with any other salt, HKDF
  // gives another key and no wrapped key opens.
  const wrappingKey = deriveKey(
    createPrivateKey({ key: privateKey, type: 'pkcs8', format: 'der' }),
    readPublicKey(ephemeralKey),
    Buffer.from(ephemeralKey, 'base64'),
  );
  for (const wrapped of wrappedKeys) {
    const contentKey = tryDecrypt(wrappingKey, Buffer.from(wrapped, 'base64'));
    if (contentKey) return decryptBytes(contentKey, Buffer.from(content, 'base64'));
  }
  throw new NotIntactError('no wrapped key is for this user');
}

/**
 * Only a failed integrity check means that a wrapped key belongs to someone else. Other errors are
 * passed on, so that they don't end up reported as a missing key.
 */
function tryDecrypt(key: Uint8Array, input: Uint8Array): Buffer | undefined {
  try {
    return decryptBytes(key, input);
  } catch (exception) {
    if (exception instanceof NotIntactError) return undefined;
    throw exception;
  }
}

const readPublicKey = (key: string) =>
  createPublicKey({ key: Buffer.from(key, 'base64'), type: 'spki', format: 'der' });

function deriveKey(privateKey: KeyObject, publicKey: KeyObject, salt: Buffer): Uint8Array {
  const secret = diffieHellman({ privateKey, publicKey });
  return new Uint8Array(hkdfSync('sha256', secret, salt, 'mail key', keyLength));
}
