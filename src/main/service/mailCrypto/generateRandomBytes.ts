/*
 * Draws bytes from Node's cryptographic random generator and returns a failure as a result instead
 * of throwing. The promisified call does its work without blocking the main thread.
 */
import { randomBytes } from 'node:crypto';
import { promisify } from 'node:util';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { messageOf } from '../../utils/exceptions.ts';

const draw = promisify(randomBytes);

export async function generateRandomBytes(size: number): Promise<EitherResult<Buffer>> {
  try {
    return ok(await draw(size));
  } catch (cause) {
    return err({
      code: GlobalErrCode.MAIL_ENCRYPT_GENERATE_RANDOM_BYTES_ERROR,
      reason: `Error occured when generating random bytes. (${messageOf(cause)})`,
      cause,
    });
  }
}
