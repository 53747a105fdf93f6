import { join } from 'node:path';
import type { EitherResult } from 'corvane-err-utils';
import { removeDirRecursive } from '../../../utils/fileOperations/index.ts';
import { removeOpenedFiles } from '../../openedFiles/openedFiles.ts';
import { removeDatabase } from '../database/databaseFiles.ts';
import { getAccountDatabasePaths, getPreviewCachePath } from './accountDirectory.ts';

/** Deletes the mail that an account, which must not run, keeps on this machine. Its login stays. */
export async function removeLocalMailData(accountRootPath: string): Promise<EitherResult<void>> {
  const { navigationDbPath, mailDbPath } = getAccountDatabasePaths(accountRootPath);
  // The stored files come first: once mail.db is gone, nothing can find them any more.
  const removed = await removeDirRecursive(join(accountRootPath, 'cache/resource-content'));
  if (removed.isErr()) return removed;
  await removeOpenedFiles(getPreviewCachePath(accountRootPath));
  const navigation = await removeDatabase(navigationDbPath);
  return navigation.isErr() ? navigation : removeDatabase(mailDbPath);
}
