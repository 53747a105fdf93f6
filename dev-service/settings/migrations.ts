/*
 * Simulates moving mails in from another account, with no background job. A new task waits until
 * its status code becomes INPROGRESS; from then on each call of advanceMigration adds one batch of
 * generated mails to the mailbox and returns a changed copy of the task. The caller has to store
 * that copy, or the next call repeats the same batch.
 */
import type { MigrationTask } from 'corvane-request-routes';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { generateMails } from '../sample/generateMails.ts';
import { defineRecord } from './defineRecord.ts';

export type StoredMigration = Required<MigrationTask> & { folderId?: string };

export const migrations = defineRecord<StoredMigration[]>('migrations', []);
export const firstGenerationMigration = defineRecord<StoredMigration | null>(
  'firstGenerationMigration',
  null,
);
export const migrationQrCode = defineRecord<{
  id: string;
  expiresAt: number;
  isScanned: boolean;
} | null>('migrationQrCode', null);

/** Other providers accept every password but this one. */
export const refusedPassword = 'wrong';

const mailsPerStep = 40;

export function createMigration(
  sourceAccount: string,
  statusCode = 'WAIT_FOR_PASSWORD',
): StoredMigration {
  return {
    id: crypto.randomUUID(),
    sourceAccount,
    sourceUserName: '',
    statusCode,
    finishedCount: 0,
    totalCount: 120,
  };
}

/** Copies the next mails of a running task. A task advances whenever its progress is read. */
export function advanceMigration(mailbox: Mailbox, task: StoredMigration): StoredMigration {
  if (task.statusCode !== 'INPROGRESS') return task;
  const { folders, mails } = mailbox;
  // The folder is created on the first step, and again if it has been deleted between two steps.
  const folderId =
    task.folderId && folders.has(task.folderId)
      ? task.folderId
      : folders.create(task.sourceAccount, '').id;
  // With 120 mails in total, the steps end at 40, 80 and 120, and the third completes the task.
  const finishedCount = Math.min(task.totalCount, task.finishedCount + mailsPerStep);
  // The generator is asked for the running total, so the mails of earlier steps are cut off: step
  // two generates 80 and skips 40.
  for (const mail of [...generateMails(mailbox, finishedCount, folderId)].slice(task.finishedCount))
    mails.add(mail);
  return {
    ...task,
    folderId,
    finishedCount,
    statusCode: finishedCount < task.totalCount ? 'INPROGRESS' : 'COMPLETED',
  };
}
