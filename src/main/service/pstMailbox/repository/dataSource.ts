import { closeSync, fsyncSync, openSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Database } from 'better-sqlite3';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ensureDir } from '../../../utils/fileOperations/index.ts';
import { openConnection } from '../../storage/database/createDatabaseInstance.ts';
import {
  createQueryThreads,
  type QueryThreads,
} from '../../storage/database/createQueryThreads.ts';
import { pstAttachmentsSchema, pstMailboxSchema } from '../../storage/schema/pstMailboxSchema.ts';
import {
  type AttachmentDataRepo,
  type AttachmentRepo,
  createAttachmentDataRepo,
  createAttachmentRepo,
  createFolderRepo,
  createMailFTSRepo,
  createMailRepo,
  type FolderRepo,
  type MailFTSRepo,
  type MailRepo,
} from './tables.ts';

/**
 * Either path may be ':memory:', for which no directory is made and nothing is flushed.
 */
export interface PstDatabasePaths {
  mailDBPath: string;
  attachmentDBPath: string;
}

/** The two open databases of an imported mailbox. Repositories throw when SQLite fails. */
export interface PSTDataSource {
  getMailRepo(): MailRepo;
  getFolderRepo(): FolderRepo;
  getAttachmentRepo(): AttachmentRepo;
  getMailFTSRepo(): MailFTSRepo;
  getAttachmentDataRepo(): AttachmentDataRepo;
  destroy(): Promise<EitherResult<undefined>>;
}

interface OpenOptions {
  /** Writes without waiting for the disk until `destroy`: an unfinished import is deleted anyway. */
  isImport?: boolean;
}

interface DatabaseKind<Repos> {
  schema: string;
  journalMode: 'WAL' | 'DELETE';
  initErrorCode: GlobalErrCode;
  destroyErrorCode: GlobalErrCode;
  createRepos(connection: Database, threads: QueryThreads): Repos;
}

/**
 * The argument is evaluated once, when the repositories are built, so each getter keeps returning
 * the same repository with its prepared statements.
 */
const constant =
  <T>(value: T) =>
  () =>
    value;

async function openDatabase<Repos>(
  path: string,
  { isImport }: OpenOptions,
  { schema, journalMode, initErrorCode, destroyErrorCode, createRepos }: DatabaseKind<Repos>,
): Promise<EitherResult<Repos & Pick<PSTDataSource, 'destroy'>>> {
  const isOnDisk = path !== ':memory:';
  const directory = isOnDisk ? await ensureDir(dirname(path)) : ok();
  if (directory.isErr()) return directory;

  const threads = createQueryThreads(path);

  async function destroy(connection: Database): Promise<EitherResult<undefined>> {
    threads.dispose();
    try {
      // The inner `finally` closes the connection even if the journal mode can't be changed; the
      // error still reaches the outer `catch`.
      try {
        // An import runs with its journal in memory, so the lasting mode is set only here. SQLite
        // records WAL in the file itself.
        if (isImport) connection.pragma(`journal_mode = ${journalMode}`);
      } finally {
        connection.close();
      }
      // Must follow the close, which moves what is left in a write-ahead log into the main file,
      // the only file flushed here.
      if (isImport && isOnDisk) flushToDisk(path);
      return ok();
    } catch (cause) {
      const reason = `Failed to destroy DataSource at ${path}`;
      return err({ code: destroyErrorCode, reason, cause });
    }
  }

  let opened: Database | undefined;
  try {
    const connection = openConnection(path);
    opened = connection;
    connection.pragma(`synchronous = ${isImport ? 'OFF' : 'NORMAL'}`);
    // Runs at every opening, so the schema must also work on a database that already has its
    // tables.
    connection.exec(schema);
    // In kilobytes. The default is turned into a page count before the schema enlarges the pages.
    connection.pragma('cache_size = -8000');
    // Has to come after the schema, because SQLite can't change the page size of a database in WAL
    // mode.
    connection.pragma(`journal_mode = ${isImport ? 'MEMORY' : journalMode}`);
    return ok({ ...createRepos(connection, threads), destroy: () => destroy(connection) });
  } catch (cause) {
    opened?.close();
    const reason = `Failed to initialize DataSource at ${path}`;
    return err({ code: initErrorCode, reason, cause });
  }
}

function flushToDisk(path: string): void {
  // Opened for writing although nothing is written, since Windows refuses to flush a read-only
  // handle.
  const file = openSync(path, 'r+');
  try {
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

export function createMailDBDataSource(path: string, options: OpenOptions = {}) {
  return openDatabase(path, options, {
    schema: pstMailboxSchema,
    // The indexer writes while the main process reads.
    journalMode: 'WAL',
    initErrorCode: GlobalErrCode.PST_DATASOURCE_INIT_MAIL_DB_ERROR,
    destroyErrorCode: GlobalErrCode.PST_DATASOURCE_DESTROY_MAIL_DB_ERROR,
    createRepos: (connection, threads) => ({
      getMailRepo: constant(createMailRepo(connection, threads)),
      getFolderRepo: constant(createFolderRepo(connection)),
      getAttachmentRepo: constant(createAttachmentRepo(connection)),
      getMailFTSRepo: constant(createMailFTSRepo(connection)),
    }),
  });
}

export function createAttachmentDBDataSource(path: string, options: OpenOptions = {}) {
  return openDatabase(path, options, {
    schema: pstAttachmentsSchema,
    journalMode: 'DELETE',
    initErrorCode: GlobalErrCode.PST_DATASOURCE_INIT_ATTACHMENT_DB_ERROR,
    destroyErrorCode: GlobalErrCode.PST_DATASOURCE_DESTROY_ATTACHMENT_DB_ERROR,
    createRepos: (connection, threads) => ({
      getAttachmentDataRepo: constant(createAttachmentDataRepo(connection, threads)),
    }),
  });
}

export async function createPSTDataSource(
  { mailDBPath, attachmentDBPath }: PstDatabasePaths,
  options: OpenOptions = {},
): Promise<EitherResult<PSTDataSource>> {
  const mail = await createMailDBDataSource(mailDBPath, options);
  if (mail.isErr()) return mail;
  const attachments = await createAttachmentDBDataSource(attachmentDBPath, options);
  if (attachments.isErr()) {
    // Without this the mail database would stay open with no owner. The caller gets the error of
    // the attachment database, whatever this close returns.
    await mail.value.destroy();
    return attachments;
  }
  return ok({
    ...mail.value,
    ...attachments.value,
    // Must stand after both spreads, as each brings its own `destroy` that closes just one
    // database.
    async destroy() {
      const closed = await Promise.all([mail.value.destroy(), attachments.value.destroy()]);
      if (closed.every((result) => result.isOk())) return ok();
      // The code is that of the mail database whichever of the two failed, so the reason names
      // both paths.
      return err({
        code: GlobalErrCode.PST_DATASOURCE_DESTROY_MAIL_DB_ERROR,
        reason: `Failed to destroy DataSource at ${mailDBPath} and ${attachmentDBPath}`,
      });
    },
  });
}
