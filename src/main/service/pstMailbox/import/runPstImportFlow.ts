import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { openPstFile, type PstFileParser } from 'corvane-pst-file-parser';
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

/** Copies a PST file into a mailbox's databases. Ok means that all mail is safely on the disk. */
export async function runPstImportFlow(args: PstImportArguments): Promise<EitherResult<undefined>> {
  const parser = openPstFile(args.pstFilePath);
  if (parser.isErr()) return parser;
  try {
    const dataSource = await createPSTDataSource(args, { isImport: true });
    if (dataSource.isErr()) return dataSource;
    const copied = await copyMailbox(parser.value, dataSource.value, args);
    const closed = await dataSource.value.destroy();
    return copied.isErr() ? copied : closed;
  } finally {
    parser.value.close();
    args.monitor?.logSummary();
  }
}

async function copyMailbox(
  parser: PstFileParser,
  dataSource: PSTDataSource,
  { onProgress, signal, monitor }: PstImportArguments,
): Promise<EitherResult<undefined>> {
  const folders = await importMailFolders({
    getMailFolders: parser.getMailFolders,
    saveFolders: createPSTFolderRepository(dataSource.getFolderRepo()).save,
  });
  if (folders.isErr()) return folders;
  const total = folders.value.reduce((sum, folder) => sum + folder.total, 0);
  return importMails({
    ...createBatchOperations(parser, dataSource, monitor),
    folders: folders.value,
    onProgress: (processed) => onProgress?.({ processed, total }),
    signal,
  });
}

function createBatchOperations(
  parser: PstFileParser,
  dataSource: PSTDataSource,
  monitor: PSTImportMonitor | undefined,
): BatchOperations {
  const mails = createPSTMailRepository(dataSource.getMailRepo());
  const records = createPSTMailAttachmentRepository(dataSource.getAttachmentRepo());
  const contents = createPSTAttachmentDataRepository(dataSource.getAttachmentDataRepo());

  function startTimer(op: string) {
    const startedAt = performance.now();
    return (count: number) =>
      monitor?.recordOperation({ op, count, durationMs: performance.now() - startedAt });
  }

  return {
    getMailList(range) {
      const stopTimer = startTimer('getMailList');
      const page = parser.getMailList(range);
      if (page.isErr()) return page;
      stopTimer(page.value.mailList.length);

      const results = page.value.mailList.map((mail) =>
        convertPSTMessageToImportMailMessage({ mail, folderId: range.folderId }),
      );
      const allErrors = results.flatMap((result) => (result.isErr() ? result.value : []));
      if (allErrors.length > 0) {
        const code = GlobalErrCode.PARSE_PST_MESSAGE_FAILED;
        return err({ code, reason: 'parse pst message failed', allErrors });
      }
      const converted = results.flatMap((result) => (result.isOk() ? result.value : []));
      for (const { recipient, attachment } of converted.map(({ stats }) => stats)) {
        const { count, cost, totalSize: size } = attachment;
        monitor?.recordOperation({
          op: 'convertRecipient',
          count: recipient.count,
          durationMs: recipient.cost,
        });
        monitor?.recordOperation({ op: 'extractAttachments', count, durationMs: cost, size });
      }
      return ok({ ...page.value, mailList: converted.map((each) => each.importMailMessage) });
    },

    async saveMails(batch) {
      const stopTimer = startTimer('saveMails');
      const saved = await mails.save(batch.map(convertImportMailMessageToStorageMailMessage));
      stopTimer(batch.length);
      return saved;
    },

    async saveMailAttachments({ mailId, attachments }) {
      const stopTimer = startTimer('saveMailAttachments');
      parser.resetReadBudget();
      const saved = await persistMailAttachmentsToDb({
        mailId,
        attachments,
        saveAttachmentBlob: contents.saveIfAbsent,
        saveAttachmentRecord: records.save,
      });
      stopTimer(attachments.length);
      return saved;
    },
  };
}
