/*
 * Hands out the open databases of a mailbox, shared by all callers that ask for the same account.
 * The first request looks up the account, checks file and status, and opens; later ones get the
 * same source until it is removed. Callers must not destroy a source themselves, since others may
 * be using it.
 */
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { isPstMailboxReadable } from '#common/bridge/pstMailbox.ts';
import { checkFileExists } from '../../../utils/fileOperations/index.ts';
import type { AccountRepository } from '../../storage/index.ts';
import { createPSTDataSource, type PSTDataSource } from '../repository/dataSource.ts';
import { findMailbox } from '../utils/findMailbox.ts';
import { getDatabasePaths, type PSTAccountPathResolver } from '../utils/mailboxDirectory.ts';

export type DataSourceManager = ReturnType<typeof createDataSourceManager>;

/** Opens a mailbox on first use and keeps it open. */
export function createDataSourceManager(
  accountRepository: AccountRepository,
  paths: PSTAccountPathResolver,
) {
  // Holds promises rather than sources, so requests that arrive while a mailbox is being opened
  // join that opening instead of starting a second one.
  const sources = new Map<string, Promise<EitherResult<PSTDataSource>>>();

  async function open(accountId: string): Promise<EitherResult<PSTDataSource>> {
    const mailbox = await findMailbox(accountRepository, accountId);
    if (mailbox.isErr()) return mailbox;
    const databases = getDatabasePaths(paths, mailbox.value);
    const exists = await checkFileExists(databases.mailDBPath);
    if (exists.isErr()) return exists;
    // Opening would create a lost database anew, and show the loss as an empty mailbox.
    if (exists.value && isPstMailboxReadable(mailbox.value.status)) {
      return createPSTDataSource(databases);
    }
    const code = GlobalErrCode.PST_DATASOURCE_INIT_MAIL_DB_ERROR;
    return err({ code, reason: `Mailbox ${accountId} has no complete database` });
  }

  async function removeDataSource(accountId: string): Promise<void> {
    const opening = sources.get(accountId);
    // Taken out before the wait, so a request made during closing opens a new source and doesn't
    // get the one about to be destroyed.
    sources.delete(accountId);
    const source = await opening;
    if (source?.isOk()) await source.value.destroy();
  }

  return {
    async getDataSource(accountId: string): Promise<EitherResult<PSTDataSource>> {
      const opening = sources.get(accountId) ?? open(accountId);
      sources.set(accountId, opening);
      const source = await opening;
      // A failure is not kept, so a mailbox that was still importing can be opened later. The
      // comparison protects a newer opening that has replaced this one during the wait.
      if (source.isErr() && sources.get(accountId) === opening) sources.delete(accountId);
      return source;
    },
    removeDataSource,
    dispose: () => Promise.all([...sources.keys()].map(removeDataSource)),
  };
}
