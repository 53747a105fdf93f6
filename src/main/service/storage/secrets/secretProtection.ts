import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { type BasicError, type EitherResult, err, isBasicErrorType, ok } from 'corvane-err-utils';
import { createSingletonCachePromiseFn } from 'corvane-utils';
import { readKeyFile } from './keyFile.ts';
import { readSystemKey } from './systemKey.ts';

const algorithm = 'aes-256-gcm';
const ivLength = 12;
const tagLength = 16;

/** Makes texts unreadable for everybody but this user's own programs. */
export interface SecretProtection {
  protect(text: string): Promise<EitherResult<string>>;
  /** Returns the decrypted text, or nothing when the key that protected it is gone for good. */
  unprotect(protectedText: string): Promise<EitherResult<string | undefined>>;
  /** Queries the system's secret store again, which its user may have refused to unlock. */
  retrySystemKey(): void;
}

const lockedErrorCode = 'secrets:store-locked';

/** Whether a secret is there, but the system's secret store doesn't give the key for it. */
export function isSecretLocked({ code, cause }: BasicError): boolean {
  return code === lockedErrorCode || (isBasicErrorType(cause) && isSecretLocked(cause));
}

/** Where a key comes from; a protected text names it, since both may be in use in turn. */
type KeySource = 'system' | 'file';

export interface SecretProtectionOptions {
  /** Holds a key for its owner only, where the system keeps no secrets. */
  keyFilePath: string;
  /** Queries the system's secret store for the key; nothing when no store responds. */
  getSystemKey?: () => Promise<Buffer | undefined>;
}

/** Protects secrets with a key of the system's secret store, or else of an owner-only file. */
export function createSecretProtection({
  keyFilePath,
  getSystemKey = readSystemKey,
}: SecretProtectionOptions): SecretProtection {
  // Also kept without a key: a user who refuses to open the store must not be asked for each secret.
  let systemKey: Promise<Buffer | undefined> | undefined;
  const readFileKey = createSingletonCachePromiseFn(() => readKeyFile(keyFilePath));

  async function keyOf(source: KeySource): Promise<EitherResult<Buffer>> {
    if (source === 'file') return readFileKey();
    systemKey ??= getSystemKey();
    const key = await systemKey;
    if (key) return ok(key);
    return err({ code: lockedErrorCode, reason: "the system's secret store does not answer" });
  }

  return {
    async protect(text) {
      const system = await keyOf('system');
      if (system.isOk()) return ok(`system:${encrypt(text, system.value)}`);
      const file = await keyOf('file');
      return file.applyOnOk((key) => `file:${encrypt(text, key)}`);
    },
    async unprotect(protectedText) {
      const [source = '', content = ''] = protectedText.split(':');
      if (source !== 'system' && source !== 'file') return ok(undefined);
      const key = await keyOf(source);
      return key.applyOnOk((value) => decrypt(content, value));
    },
    retrySystemKey() {
      systemKey = undefined;
    },
  };
}

function encrypt(text: string, key: Buffer): string {
  const iv = randomBytes(ivLength);
  const cipher = createCipheriv(algorithm, key, iv);
  const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([iv, cipher.getAuthTag(), content]).toString('base64');
}

function decrypt(content: string, key: Buffer): string | undefined {
  const bytes = Buffer.from(content, 'base64');
  try {
    const iv = bytes.subarray(0, ivLength);
    const decipher = createDecipheriv(algorithm, key, iv, { authTagLength: tagLength });
    decipher.setAuthTag(bytes.subarray(ivLength, ivLength + tagLength));
    const text = decipher.update(bytes.subarray(ivLength + tagLength));
    return Buffer.concat([text, decipher.final()]).toString('utf8');
  } catch {
    return undefined; // Protected with another key, or damaged.
  }
}
