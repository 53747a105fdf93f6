/*
 * Ties together the import, the search indexer, the status writer and the data sources of imported
 * mailboxes. The import receives the indexer's `start` as its `onImported`, and the indexer
 * reports to the status writer. The account row is what they share: its status decides what the
 * list shows and what `recover` does with a mailbox. Removal and disposal first stop the import
 * and the indexer, and only then let go of the data sources.
 */
import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  isPstMailboxReadable,
  type PstMailboxEntry,
  PstMailboxStatus,
} from '#common/bridge/pstMailbox.ts';
import { getLogger } from '../../monitor/logger.ts';
import { ACCOUNT_TYPE, type Account, type LocalStores } from '../storage/index.ts';
import type { PstDataSource } from './createPstDataSource.ts';
import { createImportPSTService, type TrackImport } from './importPSTService.ts';
import { createPstSearchIndexer } from './indexer/pstSearchIndexer.ts';
import { createMailboxStatusWriter, type SendPstEvent } from './mailboxStatus.ts';
import { findMailbox } from './utils/findMailbox.ts';
import { getDatabasePaths, isMailboxDirectoryName } from './utils/mailboxDirectory.ts';

const logger = getLogger('main.service.pstMailbox');

/** Owns the imported mailboxes, from the start of an import to their removal. */
export function createPstMailboxService({
  stores: { accountRepository, accountDataCleanup },
  pstDataSource: { paths, dataSourceManager },
  send,
  trackImport,
  homepageLoaded,
}: {
  stores: Pick<LocalStores, 'accountRepository' | 'accountDataCleanup'>;
  pstDataSource: PstDataSource;
  send: SendPstEvent;
  trackImport: TrackImport;
  homepageLoaded(): Promise<void>;
}) {
  // These three are created in this order because each hands a function to the next: the status
  // writer to the indexer, the indexer to the import.
  const statuses = createMailboxStatusWriter(accountRepository, send);
  const pstSearchIndexer = createPstSearchIndexer(statuses.onIndexerStatus);
  const importPSTService = createImportPSTService({
    accountRepository,
    paths,
    send,
    trackImport,
    onImported: pstSearchIndexer.start,
  });
  const findAll = () => accountRepository.findByType({ type: ACCOUNT_TYPE.PST });

  // `connectionConfig` has two meanings, told apart by the status: the error code of a failed
  // import, or the number of damaged mails in a readable mailbox. A readable row with "3" gives a
  // `damagedMailCount` of 3; without a value the field is left out.
  function toEntry({ id, name, status, connectionConfig }: Account): PstMailboxEntry {
    const progress = importPSTService.getProgress(String(id));
    return {
      id: String(id),
      name,
      status,
      ...(progress && { progress }),
      ...(status === PstMailboxStatus.Failed && { errorCode: connectionConfig }),
      ...(isPstMailboxReadable(status) &&
        connectionConfig && { damagedMailCount: Number(connectionConfig) }),
    };
  }

  async function removeMailbox(accountId: string): Promise<EitherResult<undefined>> {
    const mailbox = await findMailbox(accountRepository, accountId, 'Account not found');
    if (mailbox.isErr()) return mailbox;
    const { id, relativeDataPath } = mailbox.value;
    // Import, indexer and status writes come to rest before the row is deleted, so that none of
    // them still works on a mailbox that is going away.
    await importPSTService.stop(accountId);
    await pstSearchIndexer.stop(accountId);
    await statuses.whenIdle(accountId);
    // With this note, what a crash or a locked file leaves behind is deleted by a later clean-up.
    const noted = await accountRepository.addPendingCleanup({ accountEmail: '', relativeDataPath });
    // If the note cannot be written, the row stays. Deleting it anyway would leave files that no
    // record points to.
    const deleted = noted.isErr() ? noted : await accountRepository.delete(id);
    if (deleted.isErr()) return deleted;
    // Comes before the clean-up, since files that are still open may resist deletion.
    await dataSourceManager.removeDataSource(accountId);
    // The first call may join a run that began before the note was written.
    await accountDataCleanup.run();
    await accountDataCleanup.run();
    // Sent once the row is gone, whatever the clean-up achieved, as the note covers the remaining
    // files.
    send('pstMailboxStatusChanged', { accountId, status: PstMailboxStatus.Deleted });
    return ok();
  }

  return {
    getMailboxList: async () => (await findAll()).applyOnOk((rows) => rows.map(toEntry)),
    importMailboxFromPST: importPSTService.start,
    removeMailbox,

    async cancelImport(accountId: string): Promise<void> {
      // An import that has already ended is left alone, so a late cancellation does not delete a
      // finished mailbox.
      if (!importPSTService.isRunning(accountId)) return;
      await importPSTService.stop(accountId);
      const removed = await removeMailbox(accountId);
      // The caller gets no result, so the log is the only trace of this failure.
      if (removed.isErr()) logger.error('removing a cancelled import failed', removed.value);
    },

    async rename(accountId: string, name: string): Promise<EitherResult<undefined>> {
      const mailbox = await findMailbox(accountRepository, accountId);
      if (mailbox.isErr()) return mailbox;
      const renamed = await accountRepository.updateDisplayName(mailbox.value.id, name);
      // Sent only after the new name is stored, so a failed update is not announced.
      if (renamed.isOk()) send('pstMailboxNameUpdated', { accountId, name });
      return renamed;
    },

    /** Clears up imports that the last run of the application cut short, and continues indexes. */
    async recover(): Promise<void> {
      const rows = await findAll();
      if (rows.isErr()) return logger.error('listing imported mailboxes failed', rows.value);
      const { Importing, Indexing, IndexFailed } = PstMailboxStatus;
      const interrupted: string[] = [];
      for (const row of rows.value) {
        const accountId = String(row.id);
        // A row whose path is not a mailbox directory name is neither marked nor indexed.
        if (!isMailboxDirectoryName(row.relativeDataPath)) continue;
        // An import begun since this start has the same status, and only `isRunning` tells it from
        // one that was cut short.
        if (row.status === Importing && !importPSTService.isRunning(accountId)) {
          const code = GlobalErrCode.PST_IMPORT_INTERRUPTED;
          await importPSTService.markFailed(row, { code, reason: 'The application was closed' });
          interrupted.push(row.name);
        } else if (row.status === Indexing || row.status === IndexFailed) {
          // An indexer would create lost databases anew, and call the empty mailbox imported.
          const opened = await dataSourceManager.getDataSource(accountId);
          // If the databases cannot be opened, the row keeps its status and is tried again by the
          // next `recover`.
          if (opened.isOk()) pstSearchIndexer.start(accountId, getDatabasePaths(paths, row));
        }
      }
      if (interrupted.length === 0) return;
      await homepageLoaded();
      // One event carries the names of all interrupted imports, and it waits for the homepage.
      send('pstImportsInterrupted', interrupted);
    },

    async dispose(): Promise<void> {
      // Both are stopped before the data sources are closed.
      await Promise.all([importPSTService.stopAll(), pstSearchIndexer.stopAll()]);
      await dataSourceManager.dispose();
    },
  };
}
