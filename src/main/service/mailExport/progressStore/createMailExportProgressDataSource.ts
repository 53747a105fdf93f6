import { dirname } from 'node:path';
import type { Database } from 'better-sqlite3';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { messageOf } from '../../../utils/exceptions.ts';
import { ensureDir } from '../../../utils/fileOperations/index.ts';
import { openConnection } from '../../storage/database/createDatabaseInstance.ts';
import { causeOf } from '../exportErrors.ts';

const schema = `
  CREATE TABLE IF NOT EXISTS mail_export_job (
    jobId varchar PRIMARY KEY NOT NULL,
    folderId varchar NOT NULL,
    startTime int NOT NULL,
    endTime int NOT NULL,
    cursor varchar NOT NULL DEFAULT '',
    status varchar NOT NULL,
    createdAt int NOT NULL,
    updatedAt int NOT NULL
  );
  CREATE TABLE IF NOT EXISTS mail_export_queue_item (
    id integer PRIMARY KEY NOT NULL,
    jobId varchar NOT NULL,
    stableMimeId varchar NOT NULL,
    sequence int NOT NULL,
    status varchar NOT NULL,
    createdAt int NOT NULL,
    updatedAt int NOT NULL
  );
  CREATE UNIQUE INDEX IF NOT EXISTS uq_mail_export_queue_item_job_stable_mime
    ON mail_export_queue_item (jobId, stableMimeId);
  CREATE INDEX IF NOT EXISTS idx_mail_export_queue_item_next_pending
    ON mail_export_queue_item (jobId, status, sequence);
`;

/** No export continues after a restart, so no write has to wait for the disk. */
const diskPragmas = `
  PRAGMA cache_size = -4096;
  PRAGMA temp_store = FILE;
  PRAGMA synchronous = OFF;
  PRAGMA journal_mode = MEMORY;
`;

export async function createMailExportProgressDataSource(
  path: string,
): Promise<EitherResult<Database>> {
  const isOnDisk = path !== ':memory:';
  const directory = isOnDisk ? await ensureDir(dirname(path)) : ok();
  if (directory.isErr()) return directory;
  let connection: Database | undefined;
  try {
    connection = openConnection(path);
    return ok(connection.exec(isOnDisk ? diskPragmas + schema : schema));
  } catch (exception) {
    const code = GlobalErrCode.DESKTOP_INIT_MAIL_DB_UNKNOWN_ERROR;
    const reason = `Failed to initialize mail-export DataSource at ${path}: ${messageOf(exception)}`;
    try {
      connection?.close();
      return err({ code, reason, ...causeOf(exception) });
    } catch (cause) {
      return err({ code, reason: `${reason}; cleanup failed: ${messageOf(cause)}`, cause });
    }
  }
}
