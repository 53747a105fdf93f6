/*
 * Translates the middleware's result codes into errors with a string code and a readable reason. A
 * table holds the failures that have a code of their own, and the rest share a general one. The
 * numeric code stays in the error, along with the users concerned if the middleware named them.
 */
import type { BasicError } from 'corvane-err-utils';
import { ResultCode } from './securityMiddleware.ts';

/** Why a user's key can't be fetched, or why a mail can't be encrypted for someone. */
export const KeyFailureCode = {
  WrongPassword: 'mail_crypto_wrong_password',
  UsedPassword: 'mail_crypto_used_password',
  ExpiredPassword: 'mail_crypto_expired_password',
  NoKey: 'mail_crypto_no_key',
  ExpiredKey: 'mail_crypto_expired_key',
  /** What was encrypted for other keys, or was changed since. */
  OtherKey: 'mail_crypto_other_key',
  KeyServerUnreachable: 'mail_crypto_key_server_unreachable',
  Other: 'mail_crypto_key_failure',
} as const;

/**
 * `Partial`, because some codes have no entry, such as `GM_FAILURE`. `GM_SUCCESS` has none either,
 * so callers must check for success first.
 */
const failures: Partial<Record<ResultCode, BasicError>> = {
  [ResultCode.WRONG_PASSWORD]: {
    code: KeyFailureCode.WrongPassword,
    reason: 'the key server refused the one-time password',
  },
  [ResultCode.USED_PASSWORD]: {
    code: KeyFailureCode.UsedPassword,
    reason: 'the one-time password has been used already; the next one is valid in 30 seconds',
  },
  [ResultCode.EXPIRED_PASSWORD]: {
    code: KeyFailureCode.ExpiredPassword,
    reason: "the one-time password has expired; this device's clock may be wrong",
  },
  [ResultCode.NO_KEY]: { code: KeyFailureCode.NoKey, reason: 'a user has no key' },
  [ResultCode.EXPIRED_KEY]: { code: KeyFailureCode.ExpiredKey, reason: 'a key has expired' },
  [ResultCode.NOT_INTACT]: {
    code: KeyFailureCode.OtherKey,
    reason: 'the envelope is not for this key, or was changed',
  },
  [ResultCode.KEY_SERVER_UNREACHABLE]: {
    code: KeyFailureCode.KeyServerUnreachable,
    reason: "the key server can't be reached",
  },
};

const otherFailure = { code: KeyFailureCode.Other, reason: 'the security middleware failed' };

export interface KeyFailure extends BasicError {
  sdkErrorCode: ResultCode;
  /** The users without a usable key. */
  userIds?: string[];
}

export function describeKeyFailure(failure: {
  resultCode: ResultCode;
  userIds?: string[];
}): KeyFailure {
  const { resultCode: sdkErrorCode, userIds } = failure;
  // For example, 7 gives the code for an unreachable key server with `sdkErrorCode` 7, while 1
  // falls back to `mail_crypto_key_failure` with `sdkErrorCode` 1.
  return { ...(failures[sdkErrorCode] ?? otherFailure), sdkErrorCode, userIds };
}
