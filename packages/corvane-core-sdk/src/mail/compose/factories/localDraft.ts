import { type EitherResult, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { htmlToPlain } from '../body/plainText.ts';
import { ComposeMailRmV2, findPendingDraftComposer } from '../ComposeMailRmV2.ts';
import type { ComposePreparation } from '../composePreparation.ts';
import { getDraftMailIds, isUnloaded, type MailBackup } from '../drafts/backupStorage.ts';
import { splitAttachments } from '../drafts/restoreAttachments.ts';
import type { MailBody } from '../sendMailData.ts';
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

/** Those that no open compose writes, from the oldest on. */
async function listLeftBackups(
  deps: SdkDeps,
  test: (item: MailBackup) => boolean,
): Promise<MailBackup[]> {
  const listed = await (await deps.getDraftStorage()).list();
  const left = (listed.isOk() ? listed.value : [])
    .filter((item) => test(item) && !findPendingDraftComposer(deps, item.id)?.isActive)
    .toSorted((a, b) => a.savedTime - b.savedTime);
  // A compose that was just closed may still be saving its own.
  await Promise.all(left.map(({ id }) => findPendingDraftComposer(deps, id)?.whenEnded()));
  return left;
}

/**
 * What was typed into a draft of the service before the application ended without warning: all of the
 * mail, or only its first words. Undefined for a draft that lacks nothing.
 */
export async function findUnfinishedDraft(
  deps: SdkDeps,
  draftMailId: string,
): Promise<MailBackup | undefined> {
  const left = await listLeftBackups(deps, (item) => getDraftMailIds(item).includes(draftMailId));
  const whole = left.find(({ unloadedDraft }) => !unloadedDraft);
  return joinBackups(deps, [whole ?? [], left.filter((item) => item.unloadedDraft)].flat());
}

/** Each attempt to open a mail again that didn't load may have left some first words. */
async function joinBackups(
  deps: SdkDeps,
  left: readonly Pick<MailBackup, 'id'>[],
): Promise<MailBackup | undefined> {
  const storage = await deps.getDraftStorage();
  const read = await Promise.all(left.map(({ id }) => storage.get(id)));
  const [first, ...others] = read.flatMap((backup) => (backup.isOk() ? [backup.value] : []));
  if (!first || others.length === 0) return first;
  const joined = addFirstWords(deps, first, others);
  // Until all are in one, the others stay.
  if ((await storage.set(joined)).isErr()) return first;
  await Promise.all(others.map(({ id }) => storage.delete(id)));
  return joined;
}

/** They follow earlier first words, and begin a whole mail. */
function addFirstWords(deps: SdkDeps, backup: MailBackup, later: MailBackup[]): MailBackup {
  const { sendMailData } = backup;
  const { body, toRecipients } = sendMailData;
  const words = later.map((each) => each.sendMailData.body.content).join('');
  return {
    ...backup,
    sendAttempts: backup.sendAttempts?.map((attempt) => ({ ...attempt, isUnchanged: false })),
    // What isn't encrypted in a whole mail needn't be for its first words, and would lose its files.
    mayBeConfidential:
      backup.mayBeConfidential ||
      (isUnloaded(backup) && later.some((each) => each.mayBeConfidential)),
    sendMailData: {
      ...sendMailData,
      toRecipients: [toRecipients, ...later.map((each) => each.sendMailData.toRecipients)].flat(),
      body: isUnloaded(backup)
        ? { ...body, content: body.content + words }
        : prependHtml(body, words, deps),
    },
  };
}

export function prependHtml(
  { contentType, content }: MailBody,
  html: string,
  { htmlParser }: Pick<SdkDeps, 'htmlParser'>,
): MailBody {
  const opening = contentType === 'html' ? html : `${htmlToPlain(html, htmlParser)}\n`;
  return { contentType, content: opening + content };
}

/** Puts what was typed while the backup opened again, before the application ended, into it. */
async function takeUpLaterWords(deps: SdkDeps, localDraftId: string): Promise<void> {
  const later = await listLeftBackups(
    deps,
    ({ continuedBackupId }) => continuedBackupId === localDraftId,
  );
  if (later.length > 0) await joinBackups(deps, [{ id: localDraftId }, ...later]);
}

export async function prepareLocalDraft(
  deps: SdkDeps,
  localDraftId: string,
): Promise<EitherResult<ComposePreparation>> {
  await takeUpLaterWords(deps, localDraftId);
  const backup = await (await deps.getDraftStorage()).get(localDraftId);
  if (backup.isErr()) return backup;
  const { sendMailData, sendMailOption, mailTrackingConfig, isMailMerge } = backup.value;
  const { sendAttempts = [], sendKey } = backup.value;
  const wasSent = sendAttempts.length > 0;
  const { attachments, localFiles } = splitAttachments(
    sendMailData.attachments,
    backup.value.localFiles,
  );
  const files = [...attachments, ...localFiles];
  return ok({
    ...(await prepareDefaults(deps, sendMailOption)),
    defaultValue: { ...sendMailData, attachments },
    mailTrackingConfig,
    // The sheet is not kept with the backup.
    mailMergeFileId: isMailMerge ? '' : undefined,
    localDraftId,
    isUnfinished: backup.value.awaitsSave,
    earlierDraftMailIds: wasSent ? getDraftMailIds(backup.value) : undefined,
    sentBackup: wasSent || sendKey ? { sendMailData, sendAttempts, sendKey, files } : undefined,
    localFiles,
  });
}
