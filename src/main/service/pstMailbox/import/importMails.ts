/*
 * Walks through the folders of a PST file and stores their mails in batches of 100. For each batch
 * the mails are saved first, then their attachments, then the progress is reported. The operations
 * are passed in, and the first one that returns an error ends the import with that error.
 * Cancellation is checked between folders and between batches, so a batch that has begun is
 * completed unless an operation fails.
 */
import { setImmediate } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { MailFolderRecord, MailPage, MailRange } from 'corvane-pst-file-parser';
import type { PstFolderRow } from '../../storage/schema/pstMailboxSchema.ts';
import type { ImportMailMessage } from './convertMessage.ts';

const BATCH_SIZE = 100;

type Outcome = Promise<EitherResult<undefined>>;

export interface BatchOperations {
  /** Leaves out mails that are damaged in the file. */
  getMailList(range: MailRange): EitherResult<MailPage<ImportMailMessage>>;
  saveMails(mails: ImportMailMessage[]): Outcome;
  saveMailAttachments(mail: Pick<ImportMailMessage, 'mailId' | 'attachments'>): Outcome;
}

/**
 * Cancellation is an error result like any other, so callers stop on it without a special case.
 */
const canceled = (reason: string) => err({ code: GlobalErrCode.PST_IMPORT_CANCELED, reason });

export async function importMailFolders({
  getMailFolders,
  saveFolders,
}: {
  getMailFolders(): EitherResult<MailFolderRecord[]>;
  saveFolders(folders: PstFolderRow[]): Outcome;
}): Promise<EitherResult<MailFolderRecord[]>> {
  const folders = getMailFolders();
  if (folders.isErr()) return folders;
  // The rows spell out a missing parent as null, while the caller gets the parser's own records
  // back.
  const rows = folders.value.map((folder) => ({ ...folder, parentId: folder.parentId ?? null }));
  return (await saveFolders(rows)).applyOnOk(() => folders.value);
}

export async function importMails({
  folders,
  onProgress,
  signal,
  ...operations
}: BatchOperations & {
  folders: readonly MailFolderRecord[];
  onProgress(processed: number): void;
  signal?: AbortSignal;
}): Outcome {
  // Counts across all folders. After a folder of 250 mails, the first full batch of the next one
  // reports 350.
  let processed = 0;
  function onBatchProcessed(count: number) {
    processed += count;
    onProgress(processed);
  }
  for (const { id: folderId, total } of folders) {
    if (signal?.aborted) return canceled('PST import next folder canceled');
    const folder = { folderId, total, onBatchProcessed, signal };
    const imported = await importMailsFromFolder({ ...operations, ...folder });
    if (imported.isErr()) return imported;
  }
  return ok();
}

export async function importMailsFromFolder({
  getMailList,
  saveMails,
  saveMailAttachments,
  folderId,
  total,
  onBatchProcessed,
  signal,
}: BatchOperations & {
  folderId: string;
  total: number;
  onBatchProcessed(count: number): void;
  signal?: AbortSignal;
}): Outcome {
  // With a total of 250 the offsets are 0, 100 and 200, and the last batch counts as 50. Progress
  // goes by these positions and not by the length of the list, so it reaches the total even when
  // damaged mails are left out.
  for (let offset = 0; offset < total; offset += BATCH_SIZE) {
    if (signal?.aborted) return canceled('PST import next batch mails canceled');
    const page = getMailList({ folderId, offset, length: BATCH_SIZE });
    if (page.isErr()) return page;
    const { mailList, hasMore } = page.value;
    const saved = await saveMails(mailList);
    if (saved.isErr()) return saved;
    // One mail after another: each attachment is held in memory whole.
    for (const mail of mailList.filter(({ attachments }) => attachments.length > 0)) {
      const stored = await saveMailAttachments(mail);
      if (stored.isErr()) return stored;
    }
    // The list lacks the mails that can't be read.
    onBatchProcessed(Math.min(BATCH_SIZE, total - offset));
    // Nothing above waits for the event loop, and a cancellation arrives through it.
    await setImmediate();
    // Ends the folder early when the parser has no further mails, even if the total promised more.
    if (!hasMore) break;
  }
  return ok();
}
