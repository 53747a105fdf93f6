import { SystemFolderIds } from 'corvane-core-sdk/constants';
import type { EitherResult } from 'corvane-err-utils';
import { MailItemType, MailNavType } from 'corvane-interface';
import {
  type CommandResult,
  failed,
  succeeded,
  useCoreSDK,
  useReportOutcome,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getNavTitle } from '../shared/navTitle.ts';
import { useGetNavigationData } from '../shared/useGetNavigationData.ts';
import { canChange, isDraft } from './actionTarget.ts';
import { noteLeaving } from './leavingItems.ts';
import type { MailActionTarget, MenuAction, TargetCommandInput } from './menuAction.ts';
import { useMailOperations } from './useMailOperation.tsx';

export interface FolderCommand extends MenuAction<{ destFolderId: string }> {
  /** Call it when the command waits for a new folder: the mail counts as moved from then on. */
  awaitFolder?: (creation: Promise<EitherResult<unknown>>) => void;
}

const canMove = ({ target, trait }: TargetCommandInput) =>
  canChange(target, trait) && !isDraft(trait);

/** Like `useMoveMailAction`, for callers that learn the target only with the user's drop. */
export function useMoveMails() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { getNavigationData } = useGetNavigationData();
  const { run, contextHolder } = useMailOperations();

  async function moveMails(
    input: TargetCommandInput,
    destFolderId: string,
  ): Promise<CommandResult> {
    const { target, trait } = input;
    if (!canMove(input)) return failed;
    const folder = { navType: MailNavType.Folder, navId: destFolderId };
    const folderName = getNavTitle(folder, getNavigationData(), t);
    // The list would drop rows that in fact stay where they are.
    if (destFolderId === trait.folderId) {
      void message.info(t('mail.move.sameFolder', { folderName }));
      return failed;
    }
    return run(target, {
      title: t('mail.move.title', { folderName }),
      relocation: { fromFolderId: trait.folderId, toFolderId: destFolderId },
      apply: (slice) => mailSDK.moveMail({ ...slice, destFolderId }),
      successText: t('mail.move.success', { folderName }),
      failureKey: 'mail.move.failed',
    });
  }
  return { moveMails, contextHolder };
}

export function useMoveMailAction(input: TargetCommandInput): FolderCommand {
  const { t } = useTranslation();
  const { moveMails, contextHolder } = useMoveMails();
  const title = t('misctext.move');
  if (!canMove(input)) return { title, contextHolder };

  const { target, trait } = input;
  const action = ({ destFolderId }: { destFolderId: string }) => moveMails(input, destFolderId);
  function awaitFolder(creation: Promise<EitherResult<unknown>>) {
    const result = creation.then((created) => (created.isOk() ? succeeded : failed));
    // The new folder has no id yet.
    void noteLeaving(target.ids, { fromFolderId: trait.folderId, toFolderId: '' }, result);
  }
  return { title, action, awaitFolder, contextHolder };
}

/** Both ways to delete, and a function that chooses between them for any other target. */
export function useDeleteCommands(input: TargetCommandInput): {
  /** Absent for mail that is already in the deleted folder. */
  moveToDeleted: MenuAction;
  permanentlyDelete: MenuAction;
  deleteTarget: (marked: TargetCommandInput) => Promise<CommandResult>;
} {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { run, contextHolder } = useMailOperations();
  const title = t('misctext.delete');
  const permanentTitle = t('misctext.delete.permanently');

  const moveToDeleted = ({ target, trait }: TargetCommandInput) =>
    run(target, {
      title,
      relocation: { fromFolderId: trait.folderId, toFolderId: SystemFolderIds.deleted },
      apply: mailSDK.deleteMail,
      successText: t('mail.delete.success'),
      failureKey: 'mail.delete.failed',
    });

  const deletePermanently = ({ target, trait }: TargetCommandInput) =>
    run(target, {
      title: permanentTitle,
      relocation: { fromFolderId: trait.folderId },
      question: {
        title: getPermanentTitle(target),
        content: t('mail.delete.permanently.warning'),
        okText: permanentTitle,
        isDestructive: true,
      },
      apply: mailSDK.permanentlyDeleteMail,
      successText: t('mail.delete.permanently.success'),
      failureKey: 'mail.delete.failed',
    });

  function getPermanentTitle({ type, ids, items = [], queryParams }: MailActionTarget) {
    if (queryParams) return t('mail.delete.permanently.confirm.all');
    const isMail = type === MailItemType.mail;
    const subject = ids.length === 1 && items.length === 1 && items[0]?.subject;
    if (subject) {
      return t(`mail.delete.permanently.confirm.named.${isMail ? 'mail' : 'session'}`, { subject });
    }
    const kind = isMail ? 'mails' : 'sessions';
    return t(`mail.delete.permanently.confirm.${kind}`, { count: ids.length });
  }

  const applies = canChange(input.target, input.trait);
  const isDeleted = input.trait.folderId === SystemFolderIds.deleted;
  return {
    moveToDeleted: {
      title,
      action: applies && !isDeleted ? () => moveToDeleted(input) : undefined,
      contextHolder,
    },
    permanentlyDelete: {
      title: permanentTitle,
      action: applies ? () => deletePermanently(input) : undefined,
    },
    async deleteTarget(marked) {
      if (!canChange(marked.target, marked.trait)) return failed;
      const isMarkedDeleted = marked.trait.folderId === SystemFolderIds.deleted;
      return isMarkedDeleted ? deletePermanently(marked) : moveToDeleted(marked);
    },
  };
}

/** Saves a copy of a mail, such as an opened .eml file, in one of the user's folders. */
export function useCopyMailAction({ mailId }: { mailId?: string } = {}): FolderCommand {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const report = useReportOutcome();
  const title = t('mail.saveToMailbox');
  if (!mailId) return { title };
  return {
    title,
    action: async ({ destFolderId }) =>
      report(await mailSDK.copyMail({ mailId, targetFolderId: destFolderId }), {
        successText: t('mail.saveToMailbox.success'),
        failureKey: 'mail.saveToMailbox.failed',
      }),
  };
}
