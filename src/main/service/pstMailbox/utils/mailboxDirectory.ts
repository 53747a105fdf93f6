import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { makeDirectory } from '../../../utils/fileOperations/index.ts';
import type { PstDatabasePaths } from '../repository/dataSource.ts';

type Mailbox = { relativeDataPath: string };

/** Keeps a mailbox from taking a name that the application needs for itself, such as "accounts". */
const DIRECTORY_PREFIX = 'pst-';
const MAX_SEED_LENGTH = 40;

export type PSTAccountPathResolver = ReturnType<typeof createPSTAccountPathResolver>;

export function createPSTAccountPathResolver({ baseDataPath }: { baseDataPath: string }) {
  const getAccountDataRoot = (mailbox: Mailbox) => join(baseDataPath, mailbox.relativeDataPath);
  return {
    getUserDataRootPath: () => baseDataPath,
    getAccountDataRoot,
    getMailboxDbPath: (mailbox: Mailbox) => join(getAccountDataRoot(mailbox), 'mailbox.db'),
    getAttachmentDbPath: (mailbox: Mailbox) => join(getAccountDataRoot(mailbox), 'attachments.db'),
  };
}

export function getDatabasePaths(
  paths: PSTAccountPathResolver,
  mailbox: Mailbox,
): PstDatabasePaths {
  return {
    mailDBPath: paths.getMailboxDbPath(mailbox),
    attachmentDBPath: paths.getAttachmentDbPath(mailbox),
  };
}

/** Whether a name is one that only `createMailboxDirectory` hands out. */
export function isMailboxDirectoryName(name: string): boolean {
  return name.startsWith(DIRECTORY_PREFIX) && !/[/\\]/.test(name);
}

/** Tries "seed", "seed(1)", "seed(2)" and so on. */
export async function chooseUniqueRelativeDir({
  seedName,
  checkDirExists,
  resolveAbsolutePath,
}: {
  seedName: string;
  checkDirExists(path: string): Promise<EitherResult<boolean>>;
  resolveAbsolutePath(name: string): string;
}): Promise<EitherResult<string>> {
  for (let counter = 0; ; counter++) {
    const candidate = counter === 0 ? seedName : `${seedName}(${counter})`;
    const exists = await checkDirExists(resolveAbsolutePath(candidate));
    if (exists.isErr()) return exists;
    if (!exists.value) return ok(candidate);
  }
}

/** Creating the directory is the test for a free name, so two imports never get the same one. */
export function createMailboxDirectory(
  paths: PSTAccountPathResolver,
  name: string,
): Promise<EitherResult<string>> {
  const seed = [...name.replace(/[^\p{L}\p{N}-]+/gu, '_')].slice(0, MAX_SEED_LENGTH).join('');
  return chooseUniqueRelativeDir({
    seedName: DIRECTORY_PREFIX + seed,
    resolveAbsolutePath: (relativeDataPath) => paths.getAccountDataRoot({ relativeDataPath }),
    async checkDirExists(path) {
      const made = await makeDirectory(path, false, 0o700);
      if (made.isOk()) return ok(false);
      return made.value.errnoException?.code === 'EEXIST' ? ok(true) : made;
    },
  });
}
