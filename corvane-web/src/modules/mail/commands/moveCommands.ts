import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailItemType, MailNavType } from 'corvane-interface';
import { failed, useCoreSDK, useReportOutcome, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getNavTitle } from '../shared/navTitle.ts';
import { useGetNavigationData } from '../shared/useGetNavigationData.ts';
import { canChange, isDraft } from './actionTarget.ts';
import type { MenuAction, TargetCommandInput } from './menuAction.ts';
import { useMailOperation } from './useMailOperation.tsx';

export type FolderCommand = MenuAction<{ destFolderId: string }>;

export function useMoveMailAction({ target, trait }: TargetCommandInput): FolderCommand {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { getNavigationData } = useGetNavigationData();
  const { run, contextHolder } = useMailOperation(target);
  const title = t('misctext.move');
  if (!canChange(target, trait) || isDraft(trait)) return { title, contextHolder };

  async function action({ destFolderId }: { destFolderId: string }) {
    const folder = { navType: MailNavType.Folder, navId: destFolderId };
    const folderName = getNavTitle(folder, getNavigationData(), t);
    // The list would drop rows that in fact stay where they are.
    if (destFolderId === trait.folderId) {
      void message.info(t('mail.move.sameFolder', { folderName }));
      return failed;
    }
    return run({
      title: t('mail.move.title', { folderName }),
      relocation: { fromFolderId: trait.folderId, toFolderId: destFolderId },
      apply: (slice) => mailSDK.moveMail({ ...slice, destFolderId }),
      successText: t('mail.move.success', { folderName }),
      failureKey: 'mail.move.failed',
    });
  }
  return { title, action, contextHolder };
}

/** Moves to the deleted folder; absent for mail that is already there. */
export function useDeleteMailAction({ target, trait }: TargetCommandInput): MenuAction {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { run, contextHolder } = useMailOperation(target);
  const title = t('misctext.delete');
  if (!canChange(target, trait) || trait.folderId === SystemFolderIds.deleted) {
    return { title, contextHolder };
  }
  const action = () =>
    run({
      title,
      relocation: { fromFolderId: trait.folderId, toFolderId: SystemFolderIds.deleted },
      apply: mailSDK.deleteMail,
      successText: t('mail.delete.success'),
      failureKey: 'mail.delete.failed',
    });
  return { title, action, contextHolder };
}

export function usePermanentlyDeleteMailAction({ target, trait }: TargetCommandInput): MenuAction {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { confirm } = useUserAgent();
  const report = useReportOutcome();
  const { run, countOtherMails, contextHolder } = useMailOperation(target);
  const title = t('misctext.delete.permanently');
  if (!canChange(target, trait)) return { title, contextHolder };

  async function action() {
    const relocation = { fromFolderId: trait.folderId };
    const others = await countOtherMails(relocation);
    if (others.isErr()) return report(others, { failureKey: 'mail.delete.failed' });
    const kind = target.type === MailItemType.mail ? 'mails' : 'sessions';
    const warning = t('mail.delete.permanently.warning');
    const { isConfirmed } = await confirm({
      title: target.queryParams
        ? t('mail.delete.permanently.confirm.all')
        : t(`mail.delete.permanently.confirm.${kind}`, { count: target.ids.length }),
      content:
        others.value > 0
          ? `${t('mail.session.otherFolders.included', { count: others.value })} ${warning}`
          : warning,
      okText: title,
      isDestructive: true,
    });
    if (!isConfirmed) return failed;
    return run({
      title,
      relocation,
      otherMailCount: others.value,
      apply: mailSDK.permanentlyDeleteMail,
      successText: t('mail.delete.permanently.success'),
      failureKey: 'mail.delete.failed',
    });
  }
  return { title, action, contextHolder };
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
