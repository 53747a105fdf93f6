/*
 * Opens a PST file, copies its folders, mails and attachments into the mailbox's databases and
 * counts the damage on the way. The batch loop lives elsewhere and calls back into the operations
 * built here, which join the parser, the conversions and the repositories. Damage to single mails
 * is noted in a shared object and doesn't stop the import, whereas system errors and failed saves
 * do. The outcome is computed from that object at the end.
 */
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isErrnoException, openPstFile, type PstFileParser } from 'corvane-pst-file-parser';
import type { PstImportProgress } from '#common/bridge/pstMailbox.ts';
import {
  createPSTDataSource,
  type PSTDataSource,
  type PstDatabasePaths,
} from '../repository/dataSource.ts';
import {
  createPSTAttachmentDataRepository,
  createPSTFolderRepository,
  createPSTMailAttachmentRepository,
  createPSTMailRepository,
} from '../repository/writers.ts';
import {
  convertImportMailMessageToStorageMailMessage,
  convertPSTMessageToImportMailMessage,
  type ImportMailMessage,
} from './convertMessage.ts';
import type { PSTImportMonitor } from './createPSTImportMonitor.ts';
import { type BatchOperations, importMailFolders, importMails } from './importMails.ts';
import { persistMailAttachmentsToDb } from './persistMailAttachmentsToDb.ts';

/** The arguments that can be sent to another process. */
export interface PstImportInput extends PstDatabasePaths {
  accountId: string;
  pstFilePath: string;
}

export interface PstImportArguments extends PstImportInput {
  onProgress?(progress: PstImportProgress): void;
  signal?: AbortSignal;
  monitor?: PSTImportMonitor;
}

export interface PstImportOutcome {
  /** Mails that are missing or lack an attachment, because the file is damaged there. */
  damagedMailCount: number;
}

/**
 * Copies a PST file into a mailbox's databases. Ok means that all mail that the file still holds is
 * safely on the disk.
 */
export async function runPstImportFlow(
  args: PstImportArguments,
): Promise<EitherResult<PstImportOutcome>> {
  const parser = openPstFile(args.pstFilePath);
  if (parser.isErr()) return parser;
  try {
    const dataSource = await createPSTDataSource(args, { isImport: true });
    if (dataSource.isErr()) return dataSource;
    const copied = await copyMailbox(parser.value, dataSource.value, args);
    // Awaited before the outcome is known, because closing can fail too and Ok promises that the
    // data is on the disk.
    const closed = await dataSource.value.destroy();
    // An error from copying takes precedence, as it is the earlier one. The error from closing
    // counts only if copying went well.
    return closed.isErr() && copied.isOk() ? closed : copied;
  } finally {
    // The parser must stay open until copying is over, since attachment content is read from the
    // file only while it is being saved.
    parser.value.close();
    args.monitor?.logSummary();
  }
}

/**
 * Filled by the batch operations as a side effect and read by copyMailbox once all batches are
 * done. A mail is either missing or incomplete, never both, because a missing one gets no id.
 */
interface DamagedMails {
  missingCount: number;
  /** The ids of mails without something that can't be read. */
  incomplete: Set<string>;
}

async function copyMailbox(
  parser: PstFileParser,
  dataSource: PSTDataSource,
  { onProgress, signal, monitor }: PstImportArguments,
): Promise<EitherResult<PstImportOutcome>> {
  const folders = await importMailFolders({
    getMailFolders: parser.getMailFolders,
    saveFolders: createPSTFolderRepository(dataSource.getFolderRepo()).save,
  });
  if (folders.isErr()) return folders;
  // The sum of the folders' own totals, which includes mails that turn out to be unreadable.
  // Progress and the check for a complete failure both rely on that.
  const total = folders.value.reduce((sum, folder) => sum + folder.total, 0);
  const damaged: DamagedMails = { missingCount: 0, incomplete: new Set() };
  const imported = await importMails({
    ...createBatchOperations(parser, dataSource, damaged, monitor),
    folders: folders.value,
    onProgress: (processed) => onProgress?.({ processed, total }),
    signal,
  });
  if (imported.isErr()) return imported;
  // An empty file has a total of 0 and is a success. One readable mail is enough for Ok, however
  // many others are missing.
  if (total > 0 && damaged.missingCount === total) {
    const code = GlobalErrCode.PARSE_PST_MESSAGE_FAILED;
    return err({ code, reason: `None of the ${total} mails can be read` });
  }
  // With two missing mails and one that lacks both its body and an attachment, the result is 3.
  return ok({ damagedMailCount: damaged.missingCount + damaged.incomplete.size });
}

function createBatchOperations(
  parser: PstFileParser,
  dataSource: PSTDataSource,
  damaged: DamagedMails,
  monitor: PSTImportMonitor | undefined,
): BatchOperations {
  const mails = createPSTMailRepository(dataSource.getMailRepo());
  const records = createPSTMailAttachmentRepository(dataSource.getAttachmentRepo());
  const contents = createPSTAttachmentDataRepository(dataSource.getAttachmentDataRepo());

  // Starts the clock at once and returns the function that stops it. The count is passed at the
  // end, since for a list it is known only then.
  function startTimer(op: string) {
    const startedAt = performance.now();
    return (count: number) =>
      monitor?.recordOperation({ op, count, durationMs: performance.now() - startedAt });
  }

  function recordIncompleteMail(mailId: string, reason: string) {
    // A set, so a mail noted here for its body and later for an attachment counts once. The
    // reasons are still reported separately.
    damaged.incomplete.add(mailId);
    monitor?.recordDamagedMail(reason);
  }

  return {
    getMailList(range) {
      const stopTimer = startTimer('getMailList');
      const page = parser.getMailList(range);
      if (page.isErr()) return page;
      // Stopped before the conversion, whose costs are recorded per mail under other names below.
      stopTimer(page.value.mailList.length);

      const mailList: ImportMailMessage[] = [];
      for (const mail of page.value.mailList) {
        const converted = convertPSTMessageToImportMailMessage({ mail, folderId: range.folderId });
        if (converted.isErr()) {
          // A system error ends the import. Otherwise a failing disk would look like thousands of
          // damaged mails.
          if (isErrnoException(converted.value.cause)) return converted;
          damaged.missingCount++;
          monitor?.recordDamagedMail(converted.value.reason);
          continue;
        }
        const { importMailMessage, stats, damage } = converted.value;
        // An incomplete mail is kept with what could be read. Only those that failed to convert
        // are left out.
        mailList.push(importMailMessage);
        if (damage) recordIncompleteMail(importMailMessage.mailId, damage.message);
        const { recipient, attachment } = stats;
        const { count, cost, totalSize: size } = attachment;
        monitor?.recordOperation({
          op: 'convertRecipient',
          count: recipient.count,
          durationMs: recipient.cost,
        });
        monitor?.recordOperation({ op: 'extractAttachments', count, durationMs: cost, size });
      }
      // Keeps the parser's hasMore and replaces only the list, so a batch that lost all its mails
      // doesn't end the folder.
      return ok({ ...page.value, mailList });
    },

    async saveMails(batch) {
      const stopTimer = startTimer('saveMails');
      const saved = await mails.save(batch.map(convertImportMailMessageToStorageMailMessage));
      stopTimer(batch.length);
      return saved;
    },

    async saveMailAttachments({ mailId, attachments }) {
      const stopTimer = startTimer('saveMailAttachments');
      // Called before each mail's attachments, so that one mail doesn't use up the parser's budget
      // for the next.
      parser.resetReadBudget();
      let damage: BasicError | undefined;
      const saved = await persistMailAttachmentsToDb({
        mailId,
        attachments,
        saveAttachmentBlob: contents.saveIfAbsent,
        saveAttachmentRecord: records.save,
        onDamaged: (error) => {
          // Keeps the first error only. A mail with five bad attachments reports one reason and
          // counts as one damaged mail.
          damage ??= error;
        },
      });
      if (damage) {
        recordIncompleteMail(mailId, damage.reason);
      }
      stopTimer(attachments.length);
      return saved;
    },
  };
}
