/*
 * Keeps private keys as JSON files in one directory, one file per device id, each key encrypted
 * under a password. Storing derives a 16-byte key from the password and a fresh salt with scrypt,
 * and unlocking repeats that derivation with the stored salt. Listing needs no password, but a
 * single file that doesn't match the schema makes the whole listing throw.
 */
import { randomBytes, scrypt } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { z } from 'zod';
import { decryptBytes, encryptBytes } from './sm4.ts';

const extension = '.key.json';

const storedKey = z.object({
  deviceId: z.string(),
  userId: z.string(),
  validEnd: z.number(),
  serverUrl: z.string(),
  salt: z.base64(),
  /** Encrypted under the password. */
  lockedKey: z.base64(),
});
export type StoredKey = z.output<typeof storedKey>;

const deriveKey = promisify<string, Buffer, number, Buffer>(scrypt);

export function listKeys(directory: string): StoredKey[] {
  return readdirSync(directory)
    .filter((name) => name.endsWith(extension))
    .sort()
    .map((name) => storedKey.parse(JSON.parse(readFileSync(join(directory, name), 'utf8'))));
}

export async function storeKey(
  directory: string,
  key: Omit<StoredKey, 'lockedKey' | 'salt'>,
  { privateKey, password }: { privateKey: Buffer; password: string },
): Promise<void> {
  const salt = randomBytes(16);
  const lockedKey = encryptBytes(await deriveKey(password, salt, 16), privateKey);
  const stored: StoredKey = {
    ...key,
    salt: salt.toString('base64'),
    lockedKey: lockedKey.toString('base64'),
  };
  const path = join(directory, `${encodeURIComponent(key.deviceId)}${extension}`);
  // The rename puts the finished file in place in one step, so a crash while writing leaves an
  // earlier key file whole. A leftover `.new` file doesn't end in `extension`, so `listKeys`
  // passes over it.
  await writeFile(`${path}.new`, JSON.stringify(stored), { mode: 0o600 });
  await rename(`${path}.new`, path);
}

/** Throws if the password is wrong. */
export async function unlockKey({ salt, lockedKey }: StoredKey, password: string): Promise<Buffer> {
  const key = await deriveKey(password, Buffer.from(salt, 'base64'), 16);
  return decryptBytes(key, Buffer.from(lockedKey, 'base64'));
}
