/*
 * Opens the two databases of one account and hands them out as one unit with a single close. A
 * first attempt that fails for corruption leads to the removal of both files and of the mail
 * database's corruption marker, then to a second attempt, whose result is final.
 */
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getLogger } from '../../monitor/logger.ts';
import type { Database, DatabaseResult } from './database/createDatabaseInstance.ts';
import { removeDatabase, unlinkFileIfExists } from './database/databaseFiles.ts';
import { isCorruptDatabase } from './database/isCorruptDatabase.ts';
import { initializeDataDB } from './dataDb/initializeDataDB.ts';
import { createMailItemStorage } from './mailDb/createMailItemStorage.ts';
import { corruptionMarkerOf, type MailItemStorage } from './mailDb/mailItemStorage.ts';

const logger = getLogger('main.service.accountInstance');

export interface AccountStorages {
  navigationStorage: Database;
  mailItemStorage: MailItemStorage;
  close(): Promise<void>;
}

interface Paths {
  navigationDbPath: string;
  mailDbPath: string;
}

/** Opens data.db and mail.db. If either is corrupt, both are rebuilt, once. */
export async function openAccountMailStorages(
  paths: Paths,
): Promise<DatabaseResult<AccountStorages>> {
  const first = open(paths);
  // A failure that doesn't count as corruption goes back to the caller, with both files left in
  // place.
  if (first.isOk() || !isCorruptDatabase(first.value)) return first;

  logger.error('account mail database is corrupt, rebuild data.db and mail.db', first.value);
  for (const path of [paths.navigationDbPath, paths.mailDbPath]) {
    const removed = await removeDatabase(path);
    if (removed.isErr()) return removed;
  }
  // Comes after both removals: an error on the way returns early and leaves the marker where it
  // is.
  const unmarked = await unlinkFileIfExists(corruptionMarkerOf(paths.mailDbPath));
  return unmarked.isErr() ? unmarked : open(paths);
}

function open({ navigationDbPath, mailDbPath }: Paths): DatabaseResult<AccountStorages> {
  const navigation = initializeDataDB(navigationDbPath);
  if (navigation.isErr()) {
    return err({
      code: GlobalErrCode.LOGIN_INIT_USER_DB_FAILED,
      reason: 'createNavigationStorage failed',
      errcode: navigation.value.errcode,
      cause: navigation.value,
    });
  }
  const mail = createMailItemStorage(mailDbPath);
  if (mail.isErr()) {
    // No caller has this handle yet; without the close, data.db would stay open while the rebuild
    // removes it.
    navigation.value.close();
    return mail;
  }
  return ok({
    navigationStorage: navigation.value,
    mailItemStorage: mail.value,
    async close() {
      navigation.value.close();
      await mail.value.close();
    },
  });
}
