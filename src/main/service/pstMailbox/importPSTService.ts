/*
 * Creates a mailbox for a PST file and runs the import into it in the background. Starting returns
 * as soon as the directory and the account row exist, and everything later reaches the user
 * through events. Running imports and their latest progress are kept by account id. A failure
 * removes the partial databases but leaves the account row with the error code.
 */
import { parse } from 'node:path';
import { type BasicError, type EitherResult, ok } from 'corvane-err-utils';
import {
  type PstImportProgress,
  type PstImportRequest,
  PstMailboxStatus,
} from '#common/bridge/pstMailbox.ts';
import { getLogger } from '../../monitor/logger.ts';
import { checkFileExists, removeDirRecursive } from '../../utils/fileOperations/index.ts';
import { removeDatabase } from '../storage/database/databaseFiles.ts';
import { ACCOUNT_TYPE, type Account, type AccountRepository } from '../storage/index.ts';
import { runPstImportWithProcessSelection } from './import/processSelection.ts';
import type { SendPstEvent } from './mailboxStatus.ts';
import type { PstDatabasePaths } from './repository/dataSource.ts';
import { createMailboxTasks } from './utils/createMailboxTasks.ts';
import {
  createMailboxDirectory,
  getDatabasePaths,
  type PSTAccountPathResolver,
} from './utils/mailboxDirectory.ts';
import { validatePstFileExists } from './utils/validatePstFileExists.ts';

const logger = getLogger('main.service.pstMailbox');

const PROGRESS_INTERVAL_MS = 100;

/**
 * These two fields are enough to find the files and update the row, so a new mailbox needn't be
 * read back from the repository.
 */
type Mailbox = Pick<Account, 'id' | 'relativeDataPath'>;

/** Gets each running import, which would have to be started again after a restart. */
export type TrackImport = (run: Promise<void>) => Promise<void>;

/** Creates mailboxes and runs their imports. */
export function createImportPSTService({
  accountRepository,
  paths,
  send,
  trackImport,
  onImported,
}: {
  accountRepository: AccountRepository;
  paths: PSTAccountPathResolver;
  send: SendPstEvent;
  trackImport: TrackImport;
  onImported(accountId: string, databases: PstDatabasePaths): void;
}) {
  const importControllers = createMailboxTasks();
  const progressByMailbox = new Map<string, PstImportProgress>();

  /** Deletes the partial mail. The row stays, to tell the user, and keeps its directory's name. */
  async function markFailed(mailbox: Mailbox, error: BasicError): Promise<void> {
    const accountId = String(mailbox.id);
    logger.error(`[pstImport] accountId=${accountId} failed`, error);
    // First, because a full disk may have no room for the status.
    for (const path of Object.values(getDatabasePaths(paths, mailbox))) {
      // A failed removal is only logged, so the other database is still tried and the status still
      // gets written.
      const removed = await removeDatabase(path);
      if (removed.isErr()) logger.error('removing a partial import failed', removed.value);
    }
    const status = PstMailboxStatus.Failed;
    // A mailbox has no connection, which leaves this column free for the import's outcome.
    const updated = await accountRepository.update(mailbox.id, {
      status,
      connectionConfig: error.code,
    });
    // If the new status couldn't be stored, the event carries Error and the reason for that, not
    // the import's own error.
    send(
      'pstMailboxStatusChanged',
      updated.isOk()
        ? { accountId, status }
        : { accountId, status: PstMailboxStatus.Error, error: updated.value },
    );
  }

  async function run(mailbox: Mailbox, pstFilePath: string, signal: AbortSignal): Promise<void> {
    const accountId = String(mailbox.id);
    const databases = getDatabasePaths(paths, mailbox);
    // Makes the first progress event due immediately.
    let announcedAt = -Infinity;
    const imported = await runPstImportWithProcessSelection({
      ...databases,
      accountId,
      pstFilePath,
      signal,
      onProgress(progress) {
        // Stored on every call, including those that send no event, so getProgress can be ahead of
        // the events.
        progressByMailbox.set(accountId, progress);
        const isDue = performance.now() - announcedAt > PROGRESS_INTERVAL_MS;
        // Events are at least 100 ms apart, except that the last one is always sent. Of three
        // reports at 0, 50 and 90 ms with 100, 200 and 250 of 250 mails, the first and the third
        // go out.
        if (!isDue && progress.processed < progress.total) return;
        announcedAt = performance.now();
        send('pstMailboxImportProgress', { accountId, progress });
      },
    });
    // Removed whatever the outcome. A cancelled run then ends without a status change, and its
    // files are left alone here.
    progressByMailbox.delete(accountId);
    // A run that is cancelled during its last batch still ends with Ok.
    if (signal.aborted) return;
    if (imported.isErr()) return markFailed(mailbox, imported.value);
    const { damagedMailCount } = imported.value;
    if (damagedMailCount > 0) {
      // The same column holds an error code after a failure and the number of damaged mails, as
      // text, after a success. It keeps its initial empty string when nothing was damaged.
      const connectionConfig = String(damagedMailCount);
      const noted = await accountRepository.update(mailbox.id, { connectionConfig });
      // If the note can't be saved, the import counts as failed and its databases are deleted,
      // because the user would otherwise not learn of the damage.
      if (noted.isErr()) return markFailed(mailbox, noted.value);
    }
    onImported(accountId, databases);
  }

  async function start({
    filePath,
    name: chosenName,
  }: PstImportRequest): Promise<EitherResult<{ accountId: string }>> {
    const exists = await validatePstFileExists(filePath, { checkFileExists });
    if (exists.isErr()) return exists;
    // A blank name falls back to the file's name without its extension, so "old mail.pst" becomes
    // "old mail".
    const name = chosenName?.trim() || parse(filePath).name;
    // The directory comes before the row, because the row stores its path.
    const directory = await createMailboxDirectory(paths, name);
    if (directory.isErr()) return directory;
    const relativeDataPath = directory.value;
    const status = PstMailboxStatus.Importing;
    const added = await accountRepository.add({
      name,
      relativeDataPath,
      status,
      type: ACCOUNT_TYPE.PST,
      connectionConfig: '',
    });
    if (added.isErr()) {
      // Without a row nothing refers to the new directory, so it is removed again.
      await removeDirRecursive(paths.getAccountDataRoot({ relativeDataPath }));
      return added;
    }
    const mailbox = { id: added.value, relativeDataPath };
    const accountId = String(mailbox.id);
    // Not awaited. The returned Ok means only that the import has begun, and a later failure shows
    // up as a status event.
    importControllers.start(accountId, (signal) => trackImport(run(mailbox, filePath, signal)));
    send('pstMailboxStatusChanged', { accountId, status });
    return ok({ accountId });
  }

  const { isRunning, stop, stopAll } = importControllers;
  return {
    start,
    isRunning,
    stop,
    stopAll,
    markFailed,
    getProgress: (accountId: string) => progressByMailbox.get(accountId),
  };
}
