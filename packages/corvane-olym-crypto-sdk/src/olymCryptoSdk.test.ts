/*
 * Checks the one-time passwords against published values, the choice of a local device by user and
 * validity, and the streaming SM4 encryption against the one-shot decryption.
 */
import { freeBytes } from 'corvane-utils';
import { afterEach, expect, it, vi } from 'vitest';
import { decryptBytes, encryptChunks, getEncryptedSize } from './development/sm4.ts';
import { hotp, loadSM9KeyFromLocal, ResultCode, totp } from './index.ts';

afterEach(() => void vi.useRealTimers());

// The values of RFC 6238 for SHA-256.
it.each([
  [59, '46119246'],
  [1111111109, '68084774'],
  [1234567890, '91819424'],
  [20000000000, '77737706'],
])('computes the one-time password at second %i', (seconds, password) => {
  vi.useFakeTimers({ now: seconds * 1000, toFake: ['Date'] });
  const secret = '12345678901234567890123456789012';
  expect(totp(secret, 30, 8).value).toBe(password);
  // The code is a remainder by a power of ten, so six digits are the last six of the eight:
  // 46119246 becomes 119246.
  expect(totp(secret, 30, 6).value).toBe(password.slice(2));
  expect(hotp(secret, 1, 9).value).toMatchObject({ code: 'CRYPTO_OTP_INVALID_DIGITS' });
});

it('unlocks the first device that holds a key of the user, unless any of its keys ends soon', async () => {
  const dayMs = 24 * 60 * 60 * 1000;
  const inDays = (days: number) => (Date.now() + days * dayMs) / 1000;
  const LoginLocalDeviceMulti = vi.fn(
    async () => ({ resultCode: ResultCode.GM_SUCCESS, value: undefined }) as const,
  );
  const load = (user: string) =>
    loadSM9KeyFromLocal(
      {
        LoginLocalDeviceMulti,
        GetDevicePrivateInfoEx: () => ({
          resultCode: ResultCode.GM_SUCCESS,
          value: {
            devicePrivateInfos: [
              { deviceID: 'a', privateInfos: [{ userId: 'U1', validEnd: inDays(9) }] },
              {
                deviceID: 'b',
                privateInfos: [
                  { userId: 'u1', validEnd: inDays(9) },
                  { userId: 'u2', validEnd: inDays(9) },
                  { userId: 'u3', validEnd: inDays(1) },
                ],
              },
            ],
          },
        }),
      },
      { user, password: '1', engineHandle: 0, minimumValidityPeriod: 5 * dayMs },
    );
  expect((await load('u1')).isOk()).toBe(true);
  // `u1` matches `U1` on device `a`, so device `b` is never tried, and the login gets the id as
  // the caller wrote it.
  expect(LoginLocalDeviceMulti).toHaveBeenCalledExactlyOnceWith(0, 'a', 'u1', '1');
  // The key of `u2` lasts 9 days, but `u3` on the same device has only 1 day left, less than the 5
  // required.
  expect((await load('u2')).value).toMatchObject({ code: 'CRYPTO_LOCAL_KEY_HAS_EXPIRED' });
  expect((await load('u4')).value).toMatchObject({ code: 'CRYPTO_CANNOT_FIND_KEY_FROM_LOCAL' });
});

it('encrypts a stream whose chunks are freed as soon as they are sent', async () => {
  const key = Buffer.alloc(16, 'key');
  const chunks = [Buffer.alloc(70_000, 'harbour '), Buffer.alloc(5, 'lease')];
  // Joined before encrypting, because `encryptChunks` frees its input chunks.
  const plain = Buffer.concat(chunks);
  const sent: Buffer[] = [];
  for await (const chunk of encryptChunks(key, chunks)) {
    // Copied first, since the next line frees the chunk.
    sent.push(Buffer.from(chunk));
    freeBytes(chunk);
  }
  const encrypted = Buffer.concat(sent);
  // For 70,005 bytes: 4,375 full blocks and one padded make 70,016, and 16 for the IV and 32 for
  // the tag bring it to 70,064.
  expect(encrypted.length).toBe(getEncryptedSize(plain.length));
  expect(decryptBytes(key, encrypted).equals(plain)).toBe(true);
});
