import { createHmac } from 'node:crypto';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** The one-time password for a counter (RFC 4226, with SHA-256). The secret is used as UTF-8. */
export function hotp(secret: string, counter: number, digit: number): EitherResult<string> {
  if (digit !== 6 && digit !== 7 && digit !== 8) {
    return err({
      code: GlobalErrCode.CRYPTO_OTP_INVALID_DIGITS,
      reason: `digit should be 6,7,8, current is ${digit}`,
    });
  }
  const message = Buffer.alloc(8);
  message.writeBigUInt64BE(BigInt(counter));
  const digest = createHmac('sha256', secret).update(message).digest();
  const offset = digest.readUInt8(digest.length - 1) & 0x0f;
  const code = (digest.readUInt32BE(offset) & 0x7fffffff) % 10 ** digit;
  return ok(`${code}`.padStart(digit, '0'));
}

/** The one-time password for the current time (RFC 6238); `timeStep` is in seconds. */
export function totp(secret: string, timeStep: number, digit: number): EitherResult<string> {
  return hotp(secret, Math.floor(Date.now() / 1000 / timeStep), digit);
}

/** What the passwords of keys are made with, here and at the key server. */
export const keyPassword = { timeStep: 30, digit: 8 } as const;
