/*
 * Converts between byte strings and URL-safe Base64 with the platform's btoa() and atob(), and
 * returns a failure as an error result that carries the input instead of throwing.
 */
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

type Base64Result = EitherResult<string, BasicError & { input: string }>;

/** URL-safe Base64 without padding. Each character is one byte, so none may be above U+00FF. */
export function encodeURLB64(input: string): Base64Result {
  try {
    return ok(btoa(input).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', ''));
  } catch (cause) {
    return err({
      code: GlobalErrCode.ENCODE_URL_BASE_64_INVALID_CHARACTER,
      reason: `Error when calling [btoa()] with string ${input}`,
      cause,
      input,
    });
  }
}

export function decodeURLB64(input: string): Base64Result {
  // The length is rounded up to a multiple of four: '-_8' becomes '-_8='. Five characters get
  // three '=', which atob() rejects.
  const padded = input.padEnd(Math.ceil(input.length / 4) * 4, '=');
  try {
    return ok(atob(padded.replaceAll('-', '+').replaceAll('_', '/')));
  } catch (cause) {
    return err({
      code: GlobalErrCode.DECODE_URL_BASE_64_INVALID_CHARACTER,
      reason: `Error when calling [atob()] with string ${input}`,
      cause,
      input,
    });
  }
}
