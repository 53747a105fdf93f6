import { randomUUID } from 'node:crypto';
import { normalize } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { UserDataLocationStore } from '../userDataLocation.ts';
import { validateMigrationPaths } from './migrationPaths.ts';

/** A move that the next process is to carry out; both paths are free of links. */
export interface PreparedUserDataMigration {
  operationId: string;
  sourcePath: string;
  targetPath: string;
}

export interface MigrationPreparationOptions
  extends Pick<UserDataLocationStore, 'readActivePathOrDefault' | 'writeActivePath'> {
  sourcePath: string;
  targetPath: string;
  protectedPaths: readonly string[];
}

/** Finds out whether a move can succeed, while the application still runs on the present root. */
export async function prepareUserDataMigration(
  options: MigrationPreparationOptions,
): Promise<EitherResult<PreparedUserDataMigration>> {
  const activePath = await options.readActivePathOrDefault();
  if (activePath.isErr()) return activePath;
  if (normalize(options.sourcePath) !== activePath.value) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_STATE_CONFLICT,
      reason: 'The user data has been moved since the application started.',
    });
  }
  const paths = await validateMigrationPaths(options);
  if (paths.isErr()) return paths;
  // The last step of the move writes here; better to fail now than after gigabytes.
  const written = await options.writeActivePath(activePath.value);
  return written.isErr() ? written : ok({ operationId: randomUUID(), ...paths.value });
}
