import { dirname } from 'node:path';
import type { EitherResult } from 'corvane-err-utils';
import { ensureDir, replaceFile } from '../../utils/fileOperations/index.ts';
import { fileSystemFailure } from './fileSystemFailure.ts';

/** Replaces a JSON file of the directory outside of every root, which is made when it is missing. */
export async function writeSystemFile(
  path: string,
  content: unknown,
  failureReason: string,
): Promise<EitherResult<void>> {
  const ensured = await ensureDir(dirname(path));
  const written = ensured.isErr() ? ensured : await replaceFile(path, JSON.stringify(content));
  return written.isOk() ? written : fileSystemFailure(failureReason, written.value);
}
