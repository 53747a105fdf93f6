/*
 * Keeps export tasks as JSON in an SQLite table, one row per task. Each operation goes through
 * withDatabase, which opens the file, creates the table if needed, runs the operation and closes
 * the file again. Rows are validated against storedTask when they are loaded, so toStoredTask must
 * produce what that schema accepts.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';
import { z } from 'zod';
import type { MailExportTask } from '#common/bridge/mailExport.ts';
import { getLogger } from '../../../monitor/logger.ts';
import { createDatabaseInstance } from '../../storage/database/createDatabaseInstance.ts';
import { persistentJournal, removeDatabase } from '../../storage/database/databaseFiles.ts';
import { isCorruptDatabase } from '../../storage/database/isCorruptDatabase.ts';
import type { Database } from '../../storage/index.ts';

const logger = getLogger('main.service.mailExport');

/**
 * A count that is not a whole number of at least 0 is read as undefined, so it does not cost the
 * whole row.
 */
const count = z.int().min(0).optional().catch(undefined);

const storedTask = z.object({
  taskId: z.string(),
  createdAt: z.number(),
  taskName: z.string(),
  accountEmail: z.string(),
  source: z.union([
    z.object({ type: z.literal('account') }),
    z.object({ type: z.literal('folder'), folderId: z.string(), folderName: z.string() }),
  ]),
  endTimeExclusive: z.number(),
  storageDirectory: z.string(),
  status: z.enum(['collecting', 'exporting', 'completed', 'cancelled', 'failed']),
  error: z.object({ code: z.string(), reason: z.string() }).optional(),
  completedMailCount: count,
  skippedMailCount: count,
  skippedSubjects: z.array(z.string()).optional(),
});

export type StoredTask = z.output<typeof storedTask>;

/**
 * A pause lives in memory and cannot outlast the application, so a paused task is stored as
 * exporting. The schema does not know the status paused, and load would drop such a row.
 */
export function toStoredTask({ progress: _, pause: __, ...task }: MailExportTask): StoredTask {
  return { ...task, status: task.status === 'paused' ? 'exporting' : task.status };
}

export type TaskHistoryStore = ReturnType<typeof createMailExportTaskHistoryStore>;

/** The history changes a few times per export, so its file is open only for each operation. */
export function createMailExportTaskHistoryStore(path: string) {
  function withDatabase<T>(operation: (database: Database) => EitherResult<T>): EitherResult<T> {
    const database = createDatabaseInstance(path);
    const opened = database.open();
    if (opened.isErr()) return opened;
    const prepared = database.exec(`
      ${persistentJournal};
      CREATE TABLE IF NOT EXISTS mail_export_task (taskId text PRIMARY KEY, task text NOT NULL)`);
    // A failed preparation skips the operation but still reaches the close below.
    const result = prepared.isErr() ? prepared : operation(database);
    database.close();
    return result;
  }

  function parseRow({ task }: { task: string }): StoredTask[] {
    // Rows are checked one by one, so a damaged one is left out while the others are still listed.
    const { data } = storedTask.safeParse(jsonParse(task).value);
    if (!data) logger.warn('an unreadable export task is not listed');
    return data ? [data] : [];
  }

  return {
    /** Oldest first. A corrupt history starts anew, or it would block every export. */
    async load(): Promise<EitherResult<StoredTask[]>> {
      const rows = withDatabase((database) =>
        database.all<{ task: string }>('SELECT task FROM mail_export_task ORDER BY rowid'),
      );
      if (rows.isOk()) return ok(rows.value.flatMap(parseRow));
      // Other failures are returned and leave the file alone, because deleting it would lose a
      // history that may still be readable.
      if (!isCorruptDatabase(rows.value)) return rows;
      logger.error('the export history is corrupt', rows.value);
      return (await removeDatabase(path)).applyOnOk(() => []);
    },

    // On a conflict the row is updated in place and keeps its rowid. That is why load can sort by
    // rowid and still list tasks in the order they were first saved.
    save: (task: StoredTask) =>
      withDatabase((database) =>
        database.run(
          'INSERT INTO mail_export_task VALUES (?, ?) ON CONFLICT DO UPDATE SET task = excluded.task',
          [task.taskId, JSON.stringify(task)],
        ),
      ),

    deleteTask(taskId: string) {
      const deleted = withDatabase((database) =>
        database.run('DELETE FROM mail_export_task WHERE taskId = ?', [taskId]),
      );
      // Deleting a task that has no row succeeds as well.
      return deleted.isErr() ? deleted : ok();
    },
  };
}
