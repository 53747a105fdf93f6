import { type EitherResult, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { ComposeMailRmV2, findPendingDraftComposer } from '../ComposeMailRmV2.ts';
import type { ComposePreparation } from '../composePreparation.ts';
import {
  getDraftMailIds,
  type MailBackup,
  type MailBackupStorage,
} from '../drafts/backupStorage.ts';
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
      return prepareLocalDraft(deps, localDraftId);
    },
  });
}

/**
 * What was typed into a draft of the service before the application ended without warning: all of the
 * mail, or only its first words. Undefined for a draft that lacks nothing.
 */
export async function findUnfinishedDraft(
  deps: SdkDeps,
  draftMailId: string,
): Promise<MailBackup | undefined> {
  const storage = await deps.getDraftStorage();
  const listed = await storage.list();
  const left = (listed.isOk() ? listed.value : []).filter(
    (item) =>
      getDraftMailIds(item).includes(draftMailId) &&
      !findPendingDraftComposer(deps, item.id)?.isActive,
  );
  // A compose that was just closed may still be saving it.
  await Promise.all(left.map(({ id }) => findPendingDraftComposer(deps, id)?.whenEnded()));
  return left.find(({ unloadedDraft }) => !unloadedDraft) ?? joinFirstWords(storage, left);
}

/** Each attempt to open a draft that didn't load may have left some. */
async function joinFirstWords(
  storage: MailBackupStorage,
  left: readonly Pick<MailBackup, 'id' | 'savedTime'>[],
): Promise<MailBackup | undefined> {
  const inOrder = left.toSorted((a, b) => a.savedTime - b.savedTime);
  const read = await Promise.all(inOrder.map(({ id }) => storage.get(id)));
  const [first, ...others] = read.flatMap((backup) => (backup.isOk() ? [backup.value] : []));
  if (!first || others.length === 0) return first;
  const { sendMailData } = first;
  const content = [first, ...others].map((backup) => backup.sendMailData.body.content).join('');
  const body = { ...sendMailData.body, content };
  const mayBeConfidential = [first, ...others].some((backup) => backup.mayBeConfidential);
  const joined = { ...first, mayBeConfidential, sendMailData: { ...sendMailData, body } };
  // Until all are in one, the others stay.
  if ((await storage.set(joined)).isErr()) return first;
  await Promise.all(others.map(({ id }) => storage.delete(id)));
  return joined;
}

export async function prepareLocalDraft(
  deps: SdkDeps,
  localDraftId: string,
): Promise<EitherResult<ComposePreparation>> {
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
    isUnfinished: backup.value.awaitsSave,
    localFiles,
  });
}
