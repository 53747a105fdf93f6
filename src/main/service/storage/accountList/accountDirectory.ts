import { join, resolve } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isInside } from '../../../utils/isInside.ts';
import { ACCOUNT_TYPE, type Account } from './account.ts';

/** An account's directory below the user-data root; empty for a mailbox without one. */
export function accountDirectoryOf({
  type,
  email,
  relativeDataPath,
}: Pick<Account, 'type' | 'email' | 'relativeDataPath'>): string {
  return relativeDataPath || (type === ACCOUNT_TYPE.CORVANE ? email : '');
}

/**
 * The path of an account's directory. An address may hold slashes and dots, so a directory that
 * would lie outside the root is refused.
 */
export function resolveAccountDirectory(
  userRootPath: string,
  directory: string,
): EitherResult<string> {
  const path = resolve(userRootPath, directory);
  if (isInside(path, userRootPath)) return ok(path);
  return err({
    code: GlobalErrCode.STORAGE_OP_ERROR,
    reason: `The account directory ${JSON.stringify(directory)} is not below the user data root.`,
  });
}

export function getAccountDatabasePaths(accountRootPath: string) {
  return {
    navigationDbPath: join(accountRootPath, 'data.db'),
    mailDbPath: join(accountRootPath, 'mail.db'),
    userDbPath: join(accountRootPath, 'user.db'),
  };
}

/** Holds the attachments that were opened in other programs. */
export function getPreviewCachePath(accountRootPath: string): string {
  return join(accountRootPath, 'cache', 'preview');
}
