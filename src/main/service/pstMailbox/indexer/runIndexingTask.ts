/*
 * Fills the full-text index of one mailbox from its mail table, in batches and in ascending order
 * of mail id. The highest id in the index is the only record of progress: a run reads it once,
 * then moves a cursor from batch to batch until no rows are left or the signal is aborted. Each
 * mail passes through text conversion before its batch is inserted. Expected failures travel as
 * error results, and the first one ends the run.
 */
import { setImmediate } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type SearchableMail,
  segmentForIndex,
  transformToSearchableMail,
} from 'corvane-mail-fts-text';
import { messageOf } from '../../../utils/exceptions.ts';
import { parseStoredList } from '../../storage/schema/pstMailboxSchema.ts';
import { createPSTDataSource, type PstDatabasePaths } from '../repository/dataSource.ts';
import type { IndexedMailRow, MailFTSRepo, MailRepo } from '../repository/tables.ts';

const BATCH_SIZE = 20;

/**
 * Works for synchronous operations only: a rejected promise would pass through as a successful
 * value.
 */
function attempt<T>(code: GlobalErrCode, failure: string, operation: () => T): EitherResult<T> {
  try {
    return ok(operation());
  } catch (cause) {
    return err({ code, reason: `${failure}: ${messageOf(cause)}`, cause });
  }
}

/**
 * The repository function is handed over without its object, so it must not depend on "this".
 */
function getLatestIndexedId(index: MailFTSRepo) {
  return attempt(
    GlobalErrCode.PST_SEARCH_INDEXER_GET_LATEST_ROWID_ERROR,
    'Failed to get latest indexed rowid',
    index.findMaxId,
  );
}

function readMailBatch(mails: MailRepo, cursor: number, limit: number) {
  return attempt(
    GlobalErrCode.PST_SEARCH_INDEXER_READ_MAIL_BATCH_ERROR,
    `Failed to read mail batch (cursor=${cursor}, limit=${limit})`,
    () => {
      const rows = mails.findForIndexing(cursor, limit);
      // An empty batch has no last row, so its cursor is undefined, which is how the loop learns
      // that it has reached the end.
      return { rows, nextCursor: rows.at(-1)?.id };
    },
  );
}

function indexMailBatch(index: MailFTSRepo, batch: SearchableMail<number>[]) {
  // The range is only for the error text: a full batch that starts at id 21 without gaps reads
  // "21..40".
  const ids = `${batch[0]?.id ?? 'none'}..${batch.at(-1)?.id ?? 'none'}`;
  // The mail id becomes the rowid of the index entry; finding the place to continue depends on
  // this.
  const rows = batch.map((mail) => ({
    rowid: mail.id,
    subject: mail.subject ?? null,
    body: mail.body ?? null,
    sender: mail.from ?? null,
    to: mail.to ?? null,
    cc: mail.cc ?? null,
    bcc: mail.bcc ?? null,
    attachments: mail.attachmentNames ?? null,
  }));
  return attempt(
    GlobalErrCode.PST_SEARCH_INDEXER_INDEX_MAIL_BATCH_ERROR,
    `Failed to index mail batch (ids=${ids}, count=${batch.length})`,
    () => index.insert(rows),
  );
}

function toSearchableMail(row: IndexedMailRow): EitherResult<SearchableMail<number>> {
  const { id, bodyHtml, bodyPlain } = row;
  const searchable = transformToSearchableMail(
    {
      id,
      subject: row.subject ?? undefined,
      fromName: row.fromName ?? undefined,
      fromEmail: row.fromEmail ?? undefined,
      toRecipients: parseStoredList(row.toRecipients),
      ccRecipients: parseStoredList(row.ccRecipients),
      bccRecipients: parseStoredList(row.bccRecipients),
      attachments: parseStoredList(row.attachments),
      bodyHtml: bodyHtml ?? undefined,
      bodyPlain: bodyPlain ?? undefined,
    },
    segmentForIndex,
  );
  if (searchable.isOk()) return searchable;
  const lengths = `bodyHtmlLength=${bodyHtml?.length ?? 0}, bodyPlainLength=${bodyPlain?.length ?? 0}`;
  // The lengths show how large the failing bodies were without putting mail text into the error.
  const reason = `mailId=${id} (${lengths}): ${searchable.value.reason}`;
  return err({ ...searchable.value, reason });
}

/** Indexes the mails after the last indexed one, so a stopped run is continued by the next. */
export async function runIndexingTask(
  mails: MailRepo,
  index: MailFTSRepo,
  signal: AbortSignal,
): Promise<EitherResult<undefined>> {
  const latestId = getLatestIndexedId(index);
  if (latestId.isErr()) return latestId;
  // An empty index starts at 0. With ids 1 to 45 the cursor goes 0, 20, 40, 45, and the next read
  // finds nothing and ends the loop.
  for (let cursor = latestId.value ?? 0; !signal.aborted; ) {
    const read = readMailBatch(mails, cursor, BATCH_SIZE);
    if (read.isErr()) return read;
    const { rows, nextCursor } = read.value;
    if (nextCursor === undefined) break;
    const batch: SearchableMail<number>[] = [];
    for (const row of rows) {
      const searchable = toSearchableMail(row);
      // One mail that can't be converted ends the run before its batch is inserted, so the next
      // run starts with the same batch.
      if (searchable.isErr()) return searchable;
      batch.push(searchable.value);
    }
    const indexed = indexMailBatch(index, batch);
    if (indexed.isErr()) return indexed;
    // Moved on only after the insert succeeded, so no batch is passed over within a run.
    cursor = nextCursor;
    // A request to stop arrives through the event loop.
    await setImmediate();
  }
  // An aborted run ends here as well, so success doesn't mean that the index is complete; the
  // caller has to check the signal.
  return ok();
}

export async function indexMailbox(paths: PstDatabasePaths, signal: AbortSignal) {
  const opened = await createPSTDataSource(paths);
  if (opened.isErr()) return opened;
  const { getMailRepo, getMailFTSRepo, destroy } = opened.value;
  try {
    return await runIndexingTask(getMailRepo(), getMailFTSRepo(), signal);
  } finally {
    // Runs after success, an error result and an exception alike, so the databases don't stay
    // open.
    await destroy();
  }
}
