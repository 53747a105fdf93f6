/*
 * Copies the mail of a scope into one PST file and reports its path and counts. exportPst
 * surrounds the work with a progress database that is removed before and after, and writeExport
 * connects the mail source, the task runner and the writer inside the callback of writePstFile.
 * Mail comes in through loadMail, its attachments are staged, and the message is then added to the
 * file. The callbacks share the remembered subjects, from which the list of skipped mail is
 * filled.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import {
  createPstMailExportWriter,
  type MailExportJobStore,
  type MailExportTaskOptions,
  runMailExportTask,
} from 'corvane-mail-export';
import { getLogger } from '../../monitor/logger.ts';
import type { GetMailAttachmentContentStream } from '../attachment/index.ts';
import { isMailBodySmimeEncrypted } from '../mailCache/index.ts';
import { removeDatabase } from '../storage/database/databaseFiles.ts';
import { createMailFailureHandler, type WaitForMailRetry } from './createMailFailureHandler.ts';
import { exportCancelled, retryable } from './exportErrors.ts';
import { writePstFile } from './output/writePstFile.ts';
import { createMailExportProgressDataSource } from './progressStore/createMailExportProgressDataSource.ts';
import { MailExportStore } from './progressStore/MailExportStore.ts';
import { createAttachmentSource } from './source/createAttachmentSource.ts';
import type { MailExportApi } from './source/createMailExportApi.ts';
import { StagingMemory, stageMailAttachments } from './stageMailAttachments.ts';

const maxSkippedSubjects = 20;

/** A mail is skipped soon after it was loaded, if it could be loaded at all. */
const rememberedSubjects = 200;

const logger = getLogger('main.service.mailExport');

export interface ExportPstOptions
  extends Pick<MailExportTaskOptions, 'scope' | 'endTimeExclusive' | 'signal' | 'onProgress'> {
  outputPath: string;
  /** Exists only while the export runs. */
  progressDatabasePath: string;
  storeDisplayName: string;
  rootFolderName: string;
  mailExportApi: MailExportApi;
  getMailAttachmentContentStream: GetMailAttachmentContentStream;
  waitForMailRetry: WaitForMailRetry;
}

export interface ExportedPst {
  path: string;
  completedMailCount: number;
  skippedMailCount: number;
  /** The subjects of the first skipped mails, where they are known. */
  skippedSubjects: string[];
}

/** Exports a scope into a new PST file. Only a completed export leaves a file. */
export async function exportPst(options: ExportPstOptions): Promise<EitherResult<ExportedPst>> {
  const { progressDatabasePath } = options;
  // A database left at this path would bring the progress of another run into this one. If it
  // can't be removed, the export ends here, before an output file is begun.
  const cleared = await removeDatabase(progressDatabasePath);
  if (cleared.isErr()) return cleared;
  const connection = await createMailExportProgressDataSource(progressDatabasePath);
  if (connection.isErr()) return connection;
  try {
    return await writeExport(options, new MailExportStore(connection.value));
  } finally {
    // The connection closes before the removal, since some systems refuse to delete an open file.
    // This also runs when writeExport throws, and a failed removal is only logged, so the outcome
    // of the export stands.
    connection.value.close();
    const removed = await removeDatabase(progressDatabasePath);
    if (removed.isErr()) logger.warn('the export progress database stays', removed.value);
  }
}

async function writeExport(
  options: ExportPstOptions,
  jobStore: MailExportJobStore,
): Promise<EitherResult<ExportedPst>> {
  const { mailExportApi: api, getMailAttachmentContentStream, signal } = options;
  const { scope, endTimeExclusive, onProgress, rootFolderName } = options;
  // One instance serves the whole export, so the staging of different mails draws on the same
  // memory.
  const memory = new StagingMemory();
  let skippedMailCount = 0;
  const skippedSubjects: string[] = [];
  const subjects = new Map<string, string>();
  const file = { path: options.outputPath, store: { displayName: options.storeDisplayName } };
  const written = await writePstFile(file, async (pst) => {
    const writer = createPstMailExportWriter({
      hasEncryptedBody: ({ extData }) => isMailBodySmimeEncrypted(extData),
      pst,
      rootFolderName,
      createAttachmentSource: (request) =>
        createAttachmentSource({ ...request, signal, getMailAttachmentContentStream }),
      async writeMessage({ folder, message, sourceSubject }) {
        const { attachments } = message;
        const staged = await stageMailAttachments({ attachments, signal, memory });
        if (staged.isOk()) return pst.addMessage(folder, { ...message, attachments: staged.value });
        // A retryable failure is rebuilt to add the subject, which the failure handler passes to
        // waitForMailRetry. Other failures go on unchanged, and so does the result of addMessage,
        // which is not marked as retryable here.
        return staged.value.retryBeforeWrite ? retryable(staged.value, sourceSubject) : staged;
      },
    });
    const outcome = await runMailExportTask({
      writer,
      jobStore,
      scope,
      endTimeExclusive,
      signal,
      onProgress,
      getFolders: api.getFolders,
      listFolderMailStableMimeIds: api.listFolderMailStableMimeIds,
      async getMailDetail({ stableMimeId }) {
        const mail = await loadMail(api, stableMimeId);
        if (mail.isOk()) subjects.set(stableMimeId, mail.value.subject ?? '');
        const [oldest] = subjects.keys();
        // A Map yields its keys in the order of insertion, so the first key is the oldest. The
        // 201st subject pushes out the first, which bounds the memory in a large mailbox.
        if (oldest !== undefined && subjects.size > rememberedSubjects) subjects.delete(oldest);
        return mail;
      },
      handleMailFailure: createMailFailureHandler(options.waitForMailRetry, ({ stableMimeId }) => {
        const subject = subjects.get(stableMimeId);
        // Unknown and empty subjects are left out, so the list can be shorter than the count of
        // skipped mails even below its limit.
        if (subject && skippedSubjects.length < maxSkippedSubjects) skippedSubjects.push(subject);
      }),
    });
    // An abort wins over the outcome, even a successful one, so that a cancelled run is not
    // reported to writePstFile as complete.
    if (signal.aborted) return exportCancelled();
    if (outcome.isOk()) skippedMailCount = outcome.value.skippedMailCount;
    return outcome;
  });
  return written.applyOnOk(({ path, messageCount }) => ({
    path,
    completedMailCount: messageCount,
    skippedMailCount,
    skippedSubjects,
  }));
}

/**
 * Finds the current id of a mail, then its detail. If the mail moves after the first lookup, the
 * detail is empty and the second round asks with the new id. No id, or two empty details, gives
 * the not-found code, which the failure handler skips without a pause. Failed requests are marked
 * retryable instead.
 */
async function loadMail(
  api: MailExportApi,
  stableMimeId: string,
): Promise<EitherResult<CoreApiMail>> {
  // A mail that moves between the two requests gets a new id.
  for (let attempt = 0; attempt < 2; attempt++) {
    const mailId = await api.getMailIdByStableMimeId(stableMimeId);
    if (mailId.isErr()) return retryable(mailId.value);
    if (mailId.value === undefined) break;
    const detail = await api.getMailDetailByMailId(mailId.value);
    if (detail.isErr()) return retryable(detail.value);
    if (detail.value) return ok(detail.value);
  }
  const code = GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND;
  return err({ code, reason: 'The mail no longer exists' });
}
