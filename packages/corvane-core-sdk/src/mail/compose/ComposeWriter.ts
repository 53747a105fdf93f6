import {
  type EitherResult,
  err,
  GlobalErrCode,
  isNotFound,
  isTimeout,
  mayHaveArrived,
  ok,
} from 'corvane-err-utils';
import { resendIfLost, waitUpTo } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { MailAttachmentUploader } from './attachments/MailAttachmentUploader.ts';
import { type BackupWriter, longestBackupMs } from './drafts/BackupWriter.ts';
import type { MailBackup, MailBackupContent } from './drafts/backupStorage.ts';
import { type MissingFile, writeMissingFiles } from './drafts/draftHeaders.ts';
import { type SavedDraft, saveRemoteDraft } from './drafts/saveRemoteDraft.ts';
import type { UnsavedChangesHelper } from './getUnsavedChangesHelper.ts';
import { withoutPassword } from './send/getSendMailData.ts';
import { SendAttempts } from './send/SendAttempts.ts';
import { announceSentMail, type SendMailResult, sendMail } from './send/sendMail.ts';
import type { SendMailArgs } from './send/sendMailPayload.ts';

export type SendExtras = Pick<SendMailArgs, 'customExtendHeaders' | 'smimeConfig' | 'delaySend'>;

export interface ComposeWriterOptions {
  deps: SdkDeps;
  uploader: MailAttachmentUploader;
  backup: BackupWriter<MailBackupContent>;
  unsavedChanges: UnsavedChangesHelper;
  /** Reads the mail as it is right now. */
  readMail(): EitherResult<SendMailArgs>;
  /** The same with what has been typed since the body was last written into the compose. */
  readBackup(): EitherResult<SendMailArgs>;
  /** The latest ids of the draft, the present one included. */
  getDraftMailIds(): readonly string[];
  /** Whether there is anything that no finished save has. */
  hasNewerContent(): boolean;
  onSaved(draft: SavedDraft): void;
}

/** The service has sent this mail before: the response got lost, or another device sent it. */
export const alreadySentCode = 'mail.alreadySent';

/** Another device has saved a version of this draft that the compose doesn't have. */
const draftChangedCode = 'mail.draftChanged';

/**
 * Runs the saves and the send of one compose on a single queue. Each reads the mail only when its
 * turn comes, so it knows the draft that the previous one created, and no save follows the send.
 */
export class ComposeWriter {
  readonly #options: ComposeWriterOptions;
  readonly #referenceMailIds = new Set<string>();
  #queue: Promise<unknown> = Promise.resolve();
  #waitingSave: Promise<EitherResult<SavedDraft>> | undefined;
  #isSent = false;
  /** Whether the service has refused the last save because the mail, or another version, has left. */
  #isRefusedAsSent = false;
  /** Whether the last save or send has failed, so that only the backup has what it was to save. */
  #hasFailed = false;
  readonly #attempts = new SendAttempts();
  /** Replaces the compose's key once the service has sent a mail under that. */
  #renewedKey: string | undefined;
  /** The user knows of another device's version, so the next send is meant. */
  #isResend = false;

  constructor(options: ComposeWriterOptions) {
    this.#options = options;
  }

  /** Records mails whose attachments the draft carries. They go out with every save and send. */
  addReferenceMailIds(mailIds: readonly string[]): void {
    for (const mailId of mailIds) this.#referenceMailIds.add(mailId);
  }

  /** Goes on with what an earlier editor has sent. `mail` and `files` are as its backup has them. */
  restoreSends(
    { sendKey, sendAttempts = [] }: Pick<MailBackup, 'sendKey' | 'sendAttempts'>,
    mail: SendMailArgs,
    files: readonly MissingFile[],
  ): void {
    this.#renewedKey = sendKey;
    this.#isResend = sendKey !== undefined;
    this.#attempts.restore(sendAttempts, { ...mail, files });
  }

  /**
   * Saves a restored mail as it was sent, which the service refuses if it has left. Later saves wait for
   * the response.
   */
  saveSentMail(mail: SendMailArgs): Promise<EitherResult<SavedDraft>> {
    return this.#enqueue(() => this.#saveRemotely(this.#complete(mail)));
  }

  /** For a mail that turns out to have left. */
  finish(): Promise<void> {
    this.#isSent = true;
    return this.removeBackup();
  }

  /** Finishes if the service has refused the last save, and has all that the compose has. */
  finishIfSent(): boolean {
    const mail = this.#options.readBackup();
    if (!this.#isRefusedAsSent || mail.isErr()) return false;
    if (!this.#attempts.findOnly(this.#addFiles(mail.value))) return false;
    void this.finish();
    return true;
  }

  /** Saves the draft, or a local backup if that fails. Saves that are still waiting share a turn. */
  saveDraft(): Promise<EitherResult<SavedDraft>> {
    this.#waitingSave ??= this.#enqueue(() => {
      this.#waitingSave = undefined;
      return this.#save();
    });
    return this.#waitingSave;
  }

  backupWithoutServerRequest(): Promise<void> {
    this.#hasFailed = true;
    return this.#enqueue(() => this.#backUp());
  }

  /** Doesn't wait for a running save or send, which may take longer than the application lives. */
  backUpAtOnce(): Promise<void> {
    return this.#backUp();
  }

  /** Replaces a backup that holds in the clear what is encrypted from now on. */
  rewriteBackup(): Promise<void> {
    return this.#enqueue(async () => {
      if (this.#options.backup.exists) await this.#backUp();
    });
  }

  removeBackup(): Promise<void> {
    return this.#enqueue(() => this.#options.backup.remove());
  }

  /**
   * For what was typed and deleted again, or has been at the service all along: no save follows that
   * would remove its backup.
   */
  removeNeedlessBackup(): Promise<void> {
    return this.#enqueue(async () => {
      const { uploader, backup, hasNewerContent } = this.#options;
      const hasAllFiles =
        uploader.checkFileAttachments().isOk() &&
        uploader.getMissingFiles().length === 0 &&
        !uploader.getAttachments().some(({ canRetry }) => canRetry);
      if (hasAllFiles && !hasNewerContent() && !this.#hasFailed) await backup.remove();
    });
  }

  closeBackup(): Promise<void> {
    return this.#enqueue(() => this.#options.backup.close());
  }

  send(extras: SendExtras): Promise<EitherResult<SendMailResult>> {
    return this.#enqueue(async () => {
      const { backup, unsavedChanges, getDraftMailIds } = this.#options;
      const mail = this.#readMail();
      if (mail.isErr()) return mail;
      const { finishSave } = unsavedChanges.beforeSave();
      const wasBackedUp = backup.exists;
      this.#attempts.begin(mail.value, extras.delaySend?.uuid);
      // After a sudden end, the next start has to know that the mail may have left.
      await waitUpTo(longestBackupMs, this.#backUp({ isUrgent: true }));
      const sent = await resendIfLost(() => this.#attemptSend(mail.value, extras));
      this.#attempts.end();
      if (sent.isErr()) {
        // The mail may have been refused before it was ever saved.
        this.#hasFailed ||= unsavedChanges.hasUnsavedChanges();
        // A draft can be finished on another device, whose version the backup would hide later.
        const mayBeOnlyCopy = !this.#attempts.isEmpty && getDraftMailIds().length === 0;
        const needsBackup = this.#hasFailed || wasBackedUp || mayBeOnlyCopy;
        await (needsBackup ? this.#backUp() : backup.remove());
        return sent;
      }
      this.#isSent = true;
      finishSave();
      await backup.remove();
      return sent;
    });
  }

  /** Resolves once everything that was started so far has finished. */
  whenIdle(): Promise<unknown> {
    return this.#queue;
  }

  /** Under the same key, the service refuses to send the mail twice. */
  async #attemptSend(
    mail: SendMailArgs,
    extras: SendExtras,
  ): Promise<EitherResult<SendMailResult>> {
    const leftAt = Date.now();
    const sent = await sendMail(this.#options.deps, { ...mail, ...extras });
    if (sent.isErr() && sent.value.code === alreadySentCode) {
      const known = this.#attempts.findOnly(mail);
      // Another device may have sent the draft. Only one that has left from here can't be saved.
      const saved = known && (await this.#saveRemotely(mail));
      if (known && this.#isRefusedAsSent) {
        announceSentMail(this.#options.deps, mail);
        return ok({ failedRecipients: [], requestedAt: known.leftAt });
      }
      // The other device's send has taken the files along with the draft.
      if (!saved || (saved.isErr() && isNotFound(saved.value)))
        this.#options.uploader.replaceDraftFiles();
      else if (saved.isErr()) return err(saved.value);
      else this.#options.onSaved(saved.value);
      // Another version has left. The user learns of it, and can send this one as a further mail.
      this.#renewedKey = crypto.randomUUID();
      this.#isResend = true;
      this.#attempts.clear();
    } else if (sent.isErr() && mayHaveArrived(sent.value)) {
      this.#attempts.add(mail, { leftAt, isLate: isTimeout(sent.value) });
    } else if (sent.isErr() && sent.value.code === draftChangedCode) {
      this.#isResend = true;
    }
    return sent;
  }

  async #save(): Promise<EitherResult<SavedDraft>> {
    if (this.#isSent) return invalidStatus('The mail has already been sent.');
    const { uploader, backup, unsavedChanges, onSaved, hasNewerContent } = this.#options;
    const mail = this.#readMail();
    if (mail.isErr()) return mail;
    const files = uploader.checkFileAttachments();
    const { finishSave } = unsavedChanges.beforeSave();
    const saved = await this.#saveRemotely({
      ...mail.value,
      customExtendHeaders: writeMissingFiles(uploader.getMissingFiles()),
    });
    this.#hasFailed = saved.isErr();
    if (saved.isErr()) {
      await this.#backUp();
      return saved;
    }

    // A file that was still uploading is missing from this draft.
    if (files.isOk()) finishSave();
    uploader.updateAttachments(
      saved.value.draftAttachmentList,
      mail.value.sendMailData.attachments,
    );
    onSaved(saved.value);
    // A backup keeps a file whose upload failed, and may hold the only copy of another that the draft
    // lacks, or of words that were still in the editor when this save read the mail.
    const hasAllFiles = files.isOk() && uploader.getMissingFiles().length === 0;
    const hasCutUpload = uploader.getAttachments().some(({ canRetry }) => canRetry);
    const isComplete = hasAllFiles && !hasNewerContent();
    const needsBackup = hasCutUpload || (backup.exists && !isComplete);
    await (needsBackup ? this.#backUp() : backup.remove());
    return saved;
  }

  async #saveRemotely(mail: SendMailArgs): Promise<EitherResult<SavedDraft>> {
    const saved = await saveRemoteDraft(this.#options.deps, mail);
    this.#isRefusedAsSent = saved.isErr() && saved.value.code === alreadySentCode;
    // The service saves no mail under its key that has left.
    if (saved.isOk()) this.#attempts.clearArrived();
    return saved;
  }

  async #backUp(options?: { isUrgent: boolean }): Promise<void> {
    const { backup, uploader, readBackup, getDraftMailIds } = this.#options;
    const mail = readBackup();
    if (this.#isSent || mail.isErr()) return;
    const awaitsSave = !this.#hasFailed;
    const content = {
      ...toLocalDraft(mail.value),
      draftMailIds: getDraftMailIds(),
      sendAttempts: this.#attempts.store(this.#addFiles(mail.value)),
      sendKey: this.#renewedKey,
    };
    await backup.save({ ...content, awaitsSave }, uploader, options);
  }

  #addFiles(mail: SendMailArgs) {
    return { ...mail, files: this.#options.uploader.getAttachments() };
  }

  #readMail(): EitherResult<SendMailArgs> {
    return this.#options.readMail().applyOnOk((mail) => this.#complete(mail));
  }

  #complete(mail: SendMailArgs): SendMailArgs {
    const { content, contentType } = mail.sendMailData.body;
    const { resolveWebMailServerReferenceMailIdsInBody: findInBody } = this.#options.deps;
    const inBody = contentType === 'html' ? findInBody(content) : [];
    return {
      ...mail,
      composeKey: this.#renewedKey ?? mail.composeKey,
      isResend: this.#isResend,
      referenceMailIds: [...new Set([...this.#referenceMailIds, ...inBody])],
    };
  }

  #enqueue<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = this.#queue.then(task);
    // The caller receives a rejection through `result`; it must not stop later tasks.
    this.#queue = Promise.allSettled([result]);
    return result;
  }
}

function toLocalDraft(mail: SendMailArgs): MailBackupContent {
  return {
    sendMailData: withoutPassword(mail.sendMailData),
    sendMailOption: mail.sendMailOption,
    mailTrackingConfig: mail.mailTrackingConfig,
    isMailMerge: mail.mailMergeFileId !== undefined,
  };
}

export function invalidStatus(reason: string) {
  return err({ code: GlobalErrCode.MAIL_COMPOSE_SEND_MAIL_INVALID_STATUS, reason });
}
