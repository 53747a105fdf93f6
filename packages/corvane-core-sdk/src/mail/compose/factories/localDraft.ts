import { ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { type AttachmentPayload, MailAttachmentType } from '../attachments/mailAttachment.ts';
import { ComposeMailRmV2, findPendingDraftComposer } from '../ComposeMailRmV2.ts';
import type { LocalDraftItem, LocalFileSnapshot } from '../drafts/draftStorage.ts';
import { prepareDefaults } from './createCompose.ts';

/** Reopens a local backup, or returns the compose that is still open on it with newer edits. */
export function createLocalDraftComposeMailReactiveModel(
  deps: SdkDeps,
  { localDraftId }: { localDraftId: string },
): ComposeMailRmV2 {
  const pending = findPendingDraftComposer(deps, localDraftId);
  if (pending?.isActive) return pending;

  return new ComposeMailRmV2(deps, {
    id: crypto.randomUUID(),
    localDraftId,
    async prepare() {
      // A compose that was just closed may still be writing this backup.
      await pending?.whenIdle();
      const backup = await (await deps.getDraftStorage()).get(localDraftId);
      if (backup.isErr()) return backup;
      const { sendMailData, sendMailOption, mailTrackingConfig, isMailMerge } = backup.value;
      const { attachments, localFiles } = splitAttachments(backup.value);
      return ok({
        ...(await prepareDefaults(deps, sendMailOption)),
        defaultValue: { ...sendMailData, attachments },
        mailTrackingConfig,
        // The sheet is not kept with the backup.
        mailMergeFileId: isMailMerge ? '' : undefined,
        localDraftId,
        localFiles,
      });
    },
  });
}

/**
 * Stored bytes are uploaded again, since temporary uploads expire. A file without stored bytes is
 * kept if the server has a lasting copy, and otherwise shows up as a failed attachment.
 */
function splitAttachments({ sendMailData: { attachments }, localFiles: stored }: LocalDraftItem) {
  const files = stored.filter(
    (file) =>
      file.content || !attachments.some((each) => isCopyOf(file, each) && hasServerCopy(each)),
  );
  return {
    localFiles: files,
    attachments: attachments.filter((each) => !files.some((file) => isCopyOf(file, each))),
  };
}

function isCopyOf(file: LocalFileSnapshot, attachment: AttachmentPayload): boolean {
  return (
    ('clientId' in attachment && attachment.clientId === file.id) ||
    ('attachmentId' in attachment &&
      attachment.attachmentId === file.uploadedAttachmentId &&
      attachment.filename === file.filename)
  );
}

function hasServerCopy({ type }: AttachmentPayload): boolean {
  return (
    type === MailAttachmentType.ForwardedNormalAttachment ||
    type === MailAttachmentType.NetDriveAttachment
  );
}
