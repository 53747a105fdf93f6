import { ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { ComposeMailRmV2, findPendingDraftComposer } from '../ComposeMailRmV2.ts';
import { splitAttachments } from '../drafts/restoreAttachments.ts';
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
      const { attachments, localFiles } = splitAttachments(
        sendMailData.attachments,
        backup.value.localFiles,
      );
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
