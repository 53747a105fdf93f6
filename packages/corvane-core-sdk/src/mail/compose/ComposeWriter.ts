import {
  type EitherResult,
  err,
  GlobalErrCode,
  isTimeout,
  mayHaveArrived,
  ok,
} from 'corvane-err-utils';
import { resendIfLost } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { MailAttachmentUploader } from './attachments/MailAttachmentUploader.ts';
import type { BackupWriter } from './drafts/BackupWriter.ts';
import type { MailBackupContent } from './drafts/backupStorage.ts';
import { writeMissingFiles } from './drafts/draftHeaders.ts';
import { type SavedDraft, saveRemoteDraft } from './drafts/saveRemoteDraft.ts';
import type { UnsavedChangesHelper } from './getUnsavedChangesHelper.ts';
import { withoutPassword } from './send/getSendMailData.ts';
import { type SendMailResult, sendMail } from './send/sendMail.ts';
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
  /** A backup was written during the running save, which must not remove what it lacks itself. */
  #hasNewerBackup = false;
  /** Whether the last save or send has failed, so that only the backup has what it was to save. */
  #hasFailed = false;
  /**
   * What was sent under the current key without a response that tells whether it has left, since when it
   * may have, and whether it may still do so.
   */
  readonly #unconfirmedContents = new Map<string, { leftAt: number; isLate: boolean }>();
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
    this.#hasNewerBackup = true;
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
      const { backup, unsavedChanges } = this.#options;
      const mail = this.#readMail();
      if (mail.isErr()) return mail;
      const { finishSave } = unsavedChanges.beforeSave();
      const { draftMailId: _, ...content } = mail.value.sendMailData;
      const sentContent = JSON.stringify([content, mail.value.mailMergeFileId]);
      const sent = await resendIfLost(() =>
        this.#attemptSend({ ...mail.value, ...extras }, sentContent),
      );
      if (sent.isErr()) {
        // The mail may have been refused before it was ever saved.
        if (unsavedChanges.hasUnsavedChanges()) {
          this.#hasFailed = true;
          await this.#backUp();
        }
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
    args: SendMailArgs,
    sentContent: string,
  ): Promise<EitherResult<SendMailResult>> {
    const requestedAt = Date.now();
    const sent = await sendMail(this.#options.deps, args);
    if (sent.isErr() && sent.value.code === alreadySentCode) {
      const { size } = this.#unconfirmedContents;
      const known = size === 1 ? this.#unconfirmedContents.get(sentContent) : undefined;
      if (known) return ok({ failedRecipients: [], requestedAt: known.leftAt });
      // Another version has left. The user learns of it, and can send this one as a further mail.
      this.#renewedKey = crypto.randomUUID();
      this.#isResend = true;
      this.#unconfirmedContents.clear();
    } else if (sent.isErr() && mayHaveArrived(sent.value)) {
      const earlier = this.#unconfirmedContents.get(sentContent);
      this.#unconfirmedContents.set(sentContent, {
        leftAt: earlier?.leftAt ?? requestedAt,
        isLate: earlier?.isLate || isTimeout(sent.value),
      });
    } else if (sent.isErr() && sent.value.code === draftChangedCode) {
      this.#isResend = true;
    }
    return sent;
  }

  async #save(): Promise<EitherResult<SavedDraft>> {
    if (this.#isSent) return invalidStatus('The mail has already been sent.');
    const { deps, uploader, backup, unsavedChanges, onSaved, hasNewerContent } = this.#options;
    const mail = this.#readMail();
    if (mail.isErr()) return mail;
    const files = uploader.checkFileAttachments();
    const { finishSave } = unsavedChanges.beforeSave();
    this.#hasNewerBackup = false;
    const saved = await saveRemoteDraft(deps, {
      ...mail.value,
      customExtendHeaders: writeMissingFiles(uploader.getMissingFiles()),
    });
    this.#hasFailed = saved.isErr();
    if (saved.isErr()) {
      await this.#backUp();
      return saved;
    }

    // The service saves no mail under its key that has left.
    for (const [content, { isLate }] of this.#unconfirmedContents) {
      if (!isLate) this.#unconfirmedContents.delete(content);
    }
    // A file that was still uploading is missing from this draft.
    if (files.isOk()) finishSave();
    uploader.updateAttachments(
      saved.value.draftAttachmentList,
      mail.value.sendMailData.attachments,
    );
    onSaved(saved.value);
    // A backup keeps a file whose upload failed, and may hold the only copy of another that the
    // draft lacks.
    const isComplete = files.isOk() && uploader.getMissingFiles().length === 0;
    const hasCutUpload = uploader.getAttachments().some(({ canRetry }) => canRetry);
    const hasNewerBackup = this.#hasNewerBackup && hasNewerContent();
    const needsBackup = hasCutUpload || hasNewerBackup || (backup.exists && !isComplete);
    await (needsBackup ? this.#backUp() : backup.remove());
    return saved;
  }

  async #backUp(): Promise<void> {
    const { backup, uploader, readBackup, getDraftMailIds } = this.#options;
    const mail = readBackup();
    if (this.#isSent || mail.isErr()) return;
    const awaitsSave = !this.#hasFailed;
    const draftMailIds = getDraftMailIds();
    await backup.save({ ...toLocalDraft(mail.value), draftMailIds, awaitsSave }, uploader);
  }

  #readMail(): EitherResult<SendMailArgs> {
    const mail = this.#options.readMail();
    if (mail.isErr()) return mail;
    const { content, contentType } = mail.value.sendMailData.body;
    const { resolveWebMailServerReferenceMailIdsInBody: findInBody } = this.#options.deps;
    const inBody = contentType === 'html' ? findInBody(content) : [];
    return ok({
      ...mail.value,
      composeKey: this.#renewedKey ?? mail.value.composeKey,
      isResend: this.#isResend,
      referenceMailIds: [...new Set([...this.#referenceMailIds, ...inBody])],
    });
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
