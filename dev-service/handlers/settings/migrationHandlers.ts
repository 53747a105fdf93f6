/*
 * Simulates moving mail in from another server, for two generations of clients. The first has a
 * single task per mailbox, which is set up as paused and then started; the second has a list of
 * tasks, started by id with a password or a scanned QR code. Progress moves when a client asks for
 * it: the handlers that report it advance the tasks and store the result before answering.
 */
import { randomUUID } from 'node:crypto';
import { MigrateStatus, MigrateType } from 'corvane-interface';
import { z } from 'zod';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { changeOrRefuse, findOrRefuse } from '../../settings/findOrRefuse.ts';
import {
  advanceMigration,
  createMigration,
  firstGenerationMigration,
  migrationQrCode,
  migrations,
  refusedPassword,
  type StoredMigration,
} from '../../settings/migrations.ts';
import { qrCodeUrl } from '../../settings/qrCodeUrl.ts';
import { type Call, type Handlers, handler } from '../Handler.ts';
import { writeHandler } from './writeHandler.ts';

const write = writeHandler('SETTINGS_CHANGED');

const qrLifetimeSeconds = 120;
const source = {
  migrateAccount: z.email(),
  migrateUserName: z.string().min(1),
  migratePassword: z.string().min(1),
};

/**
 * Codes without an entry, such as PAUSED, become NOT_BEGIN_COMMON in storeProgress.
 */
const statuses: Record<string, MigrateStatus> = {
  INPROGRESS: MigrateStatus.BEGIN,
  COMPLETED: MigrateStatus.OVER,
  AUTH_FAILED: MigrateStatus.FAIL,
};

function requireTask(mailbox: Mailbox): StoredMigration {
  const task = firstGenerationMigration.read(mailbox);
  if (!task) throw new ServiceRefusal('migration.notFound', 'No migration has been set up.');
  return task;
}

/**
 * Builds a new task in place of the old one instead of patching it, which is why a running
 * migration has to be refused first.
 */
function saveSource(given: z.output<z.ZodObject<typeof source>>, { mailbox }: Call): void {
  if (firstGenerationMigration.read(mailbox)?.statusCode === 'INPROGRESS') {
    throw new ServiceRefusal('migration.running', 'A migration is running already.');
  }
  // One fixed password plays the part of a failed login, so that outcome can be produced at will.
  // The password only decides the status and is not handed on to the stored task.
  const statusCode = given.migratePassword === refusedPassword ? 'AUTH_FAILED' : 'PAUSED';
  firstGenerationMigration.write(mailbox, {
    ...createMigration(given.migrateAccount, statusCode),
    sourceUserName: given.migrateUserName,
  });
}

/**
 * Saves the task and copies its status into the account's settings in one go, so the two stay in
 * step, and returns the translated status for the reply.
 */
function storeProgress({ mailbox, accounts }: Call, task: StoredMigration): MigrateStatus {
  const migrateStatus = statuses[task.statusCode] ?? MigrateStatus.NOT_BEGIN_COMMON;
  firstGenerationMigration.write(mailbox, task);
  accounts.changeSettings(mailbox.account.email, { migrateStatus });
  return migrateStatus;
}

const findTask = (mailbox: Mailbox, taskId: string) =>
  findOrRefuse(migrations.read(mailbox), ({ id }) => id === taskId, 'migration');

/**
 * The task to start is named by the id inside the changes. The status is spread last, so nothing
 * in the changes can override it, and fields the client left out keep their stored values.
 */
function startTask(mailbox: Mailbox, changes: Partial<StoredMigration>): void {
  migrations.update(mailbox, (all) =>
    changeOrRefuse(
      all,
      ({ id }) => id === changes.id,
      'migration',
      (task) => ({ ...task, ...changes, statusCode: 'INPROGRESS' }),
    ),
  );
}

export const migrationHandlers: Handlers = {
  MigrateCreateTask: write('Set up a migration', source, saveSource),

  MigrateUpdateTask: write('Change the migration', source, (given, call) => {
    // Changing differs from creating only in that a task must exist already.
    requireTask(call.mailbox);
    saveSource(given, call);
  }),

  MigrateStartTask: write('Start the migration', {}, (_, call) => {
    const task = requireTask(call.mailbox);
    // Only a paused task begins to run. A failed one is stored as it was and stays failed until
    // its source is saved again with another password.
    storeProgress(
      call,
      task.statusCode === 'PAUSED' ? { ...task, statusCode: 'INPROGRESS' } : task,
    );
  }),

  MigrateGetCurrentAccount: handler({}, (_, { mailbox }) => ({
    migrateAccount: requireTask(mailbox).sourceAccount,
  })),

  MigrateGetProcessData: handler({}, (_, call) => {
    // Each poll moves the migration on. The advanced task is saved by the storeProgress call
    // inside the reply; without it the next poll would start from the old counts.
    const task = advanceMigration(call.mailbox, requireTask(call.mailbox));
    return {
      data: {
        migrateFinishedCount: `${task.finishedCount}`,
        migrateTotalCount: `${task.totalCount}`,
        migrateStatus: storeProgress(call, task),
        migrateType: MigrateType.IMAP_SSL,
      },
    };
  }),

  MigrateGetMigrationTasksV2: handler({ email: z.email() }, (_, { mailbox, notices }) => {
    // Advancing comes before reading, so the reply shows the progress made by this very request.
    migrations.update(mailbox, (all) => all.map((task) => advanceMigration(mailbox, task)));
    const taskInfos = migrations.read(mailbox);
    // The event is announced only while a task is still running, so the announcements stop once
    // all have ended.
    if (taskInfos.some(({ statusCode }) => statusCode === 'INPROGRESS')) {
      notices.announce(mailbox.account.email, { kind: 'event', name: 'MigrationTaskListChanged' });
    }
    return { taskInfos };
  }),

  MigrateUpdateMigrationTaskV2: write(
    'Start the migration',
    {
      id: z.string(),
      sourceAccount: z.email().optional(),
      sourceUserName: z.string().optional(),
      sourcePassword: z.string().min(1),
    },
    ({ sourcePassword, ...changes }, { mailbox }) => {
      // Refused before startTask, so the task keeps its earlier state. The password is split off
      // from the changes and therefore never reaches the stored task.
      if (sourcePassword === refusedPassword) {
        throw new ServiceRefusal(
          'migration.loginFailed',
          'The other server refused the user name or password.',
        );
      }
      startTask(mailbox, changes);
    },
  ),

  MigrateGetFoldersV2: handler({ id: z.string() }, ({ id }, { mailbox }) => {
    const { finishedCount, totalCount } = findTask(mailbox, id);
    return { folders: [{ name: 'Inbox', finishedCount, totalCount }] };
  }),

  MigrateGetWeChatLoginAvailable: handler({ taskId: z.string() }, ({ taskId }, { mailbox }) => ({
    available: findTask(mailbox, taskId).statusCode !== 'COMPLETED',
  })),

  MigrateGetWeChatLoginQrCode: handler({}, (_, { mailbox }) => {
    const id = randomUUID();
    // A mailbox has room for one code, so a new one displaces the last. The lifetime of 120
    // seconds is stored as a moment 120,000 ms ahead but returned to the client in seconds.
    migrationQrCode.write(mailbox, {
      id,
      expiresAt: Date.now() + qrLifetimeSeconds * 1000,
      isScanned: false,
    });
    return { qrCodeId: id, qrCodeURL: qrCodeUrl(`login:${id}`), expiredIn: qrLifetimeSeconds };
  }),

  MigrateGetWeChatScanResult: handler(
    { qrCodeId: z.string(), taskId: z.string() },
    ({ qrCodeId, taskId }, { mailbox }) => {
      const code = migrationQrCode.read(mailbox);
      // A missing, displaced or outdated code gives the same EXPIRED answer; at the exact moment
      // of expiry the code still counts.
      if (code?.id !== qrCodeId || code.expiresAt < Date.now())
        return { scanStatus: 'EXPIRED' as const };
      if (!code.isScanned) return { scanStatus: 'WAITING' as const };
      // The scan alone does not start the migration: it starts with the poll that finds the code
      // scanned, and an unknown task id is refused at that point.
      startTask(mailbox, { id: taskId });
      return { scanStatus: 'CONFIRMED' as const };
    },
  ),
};
