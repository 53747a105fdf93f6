/*
 * Carries the indexer's statuses to the account table and to the page. An incoming status is
 * logged at once, translated to the stored form and put in a queue under its account id, where it
 * is first written and then announced. A failed write is announced as an error instead.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { createKeyedQueue } from 'corvane-utils';
import type { BridgeFragment } from 'desktop-bridge';
import { type PstDataSourceContract, PstMailboxStatus } from '#common/bridge/pstMailbox.ts';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';
import type { AccountRepository } from '../storage/index.ts';
import type { IndexerStatus } from './indexer/pstSearchIndexer.ts';

export type SendPstEvent = BridgeFragment<PstDataSourceContract>['send'];

const logger = getLogger('main.service.pstMailbox');

/** A stopped run stays "indexing", so that the next start continues it. */
const indexerStatusToDBStatusMap: Partial<Record<IndexerStatus['type'], string>> = {
  indexing: PstMailboxStatus.Indexing,
  completed: PstMailboxStatus.Imported,
  error: PstMailboxStatus.IndexFailed,
};

/**
 * Being stopped is logged as a warning, not as an error, since the index can be continued later.
 */
const logLevels = { indexing: 'info', completed: 'info', aborted: 'warn', error: 'error' } as const;

/** Stores and announces the indexer's statuses, for each mailbox in the order of their arrival. */
export function createMailboxStatusWriter(
  accountRepository: AccountRepository,
  send: SendPstEvent,
) {
  // Without a queue for each account, a slow write of "indexing" could land after "imported" and
  // leave the mailbox in the wrong state.
  const enqueueAccountStatusUpdate = createKeyedQueue();

  async function handleIndexerStatusChange(
    accountId: string,
    status: string,
  ): Promise<EitherResult<undefined>> {
    // Stored before it is announced, so a page that reloads its list on the event finds the new
    // status.
    const updated = await accountRepository.updateStatus(Number(accountId), status);
    if (updated.isErr()) return updated;
    if (status !== PstMailboxStatus.Imported) {
      send('pstMailboxStatusChanged', { accountId, status });
      return ok();
    }
    const row = await accountRepository.findOneById(Number(accountId));
    if (row.isErr()) return row;
    // The row may be gone by now, if the mailbox was removed in the meantime; then nothing is
    // announced.
    if (row.value) send('pstMailboxStatusChanged', { accountId, status, name: row.value.name });
    return ok();
  }

  return {
    onIndexerStatus({ accountId, status }: { accountId: string; status: IndexerStatus }): void {
      const prefix = `[pstSearchIndexer] accountId=${accountId}`;
      const detail = status.type === 'error' ? ` detail=${requestErrorToString(status.error)}` : '';
      logger[logLevels[status.type]](`${prefix} status=${status.type}${detail}`);
      const stored = indexerStatusToDBStatusMap[status.type];
      // "aborted" has no stored form, so it ends here, after the log entry.
      if (!stored) return;
      enqueueAccountStatusUpdate(accountId, async () => {
        const handled = await handleIndexerStatusChange(accountId, stored);
        if (handled.isOk()) return;
        const error = handled.value;
        logger.error(`${prefix} updateStatus(${stored}) failed: ${requestErrorToString(error)}`);
        // This status is only sent, not stored: the write to the table is what has just failed.
        send('pstMailboxStatusChanged', { accountId, status: PstMailboxStatus.Error, error });
      }).catch((exception) => logger.error(`${prefix} status update threw`, exception));
    },
    /** Resolves once the mailbox's earlier statuses are stored and announced. */
    whenIdle: (accountId: string) => enqueueAccountStatusUpdate(accountId, async () => undefined),
  };
}
