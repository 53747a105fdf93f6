/*
 * Builds the menu actions that remove, clear or rename a folder or create one below it. Each
 * getAction returns a title, and adds an action only if the folder allows the command. Remove and
 * clear do their work through the SDK, after mails on their way out have left; rename and create
 * just call back to the caller, which takes it from there. The checks run in getAction and are not
 * repeated when the action runs, so an action should be built from current navigation data.
 */
import type { NavItemIdentity } from 'corvane-core-sdk';
import { isSystemFolderId } from 'corvane-core-sdk/constants';
import { GlobalErrCode } from 'corvane-err-utils';
import { MailNavType } from 'corvane-interface';
import type { ParseKeys } from 'i18next';
import {
  failed,
  succeeded,
  useCoreSDK,
  useReportOutcome,
  useUserAgent,
  useWhileBusy,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { waitForLeaving } from '../../commands/leavingItems.ts';
import type { MenuAction } from '../../commands/menuAction.ts';
import { useGetNavigationData } from '../../shared/useGetNavigationData.ts';
import { useNavigation } from '../../shared/useNavigation.ts';
import { withoutTraceId } from './withoutTraceId.ts';

/**
 * Accepts undefined, so the result of a lookup by id can be passed straight in; an unknown folder
 * is not custom.
 */
export const isCustomFolder = (folder: { isSystem: boolean; isPopAccount: boolean } | undefined) =>
  folder !== undefined && !folder.isSystem && !folder.isPopAccount;

/**
 * A mail that is on its way out of a folder would go with the rest. If it can't be moved, the command on
 * the folder fails, too.
 */
function useWaitForMoves() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const whileBusy = useWhileBusy();
  return async (folderId: string, title: string, failureKey: ParseKeys): Promise<boolean> => {
    // The message for a failed wait is shown here. Callers therefore return failed without a
    // report, which would tell the user a second time.
    const hasLeft = await whileBusy(title, waitForLeaving(folderId));
    if (!hasLeft) void message.error(t(failureKey));
    return hasLeft;
  };
}

export function useRemoveFolderActionComposer() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { getNavigationData } = useGetNavigationData();
  const waitForMoves = useWaitForMoves();
  const report = useReportOutcome();

  function getAction({ folderId }: { folderId?: string }): MenuAction {
    const title = t('mail.nav.menu.remove.folder');
    // A missing id, an unknown folder, a system folder and a POP account's folder all end here,
    // with a title and no action.
    if (!folderId || !isCustomFolder(getNavigationData().foldersIdMap[folderId])) return { title };
    const action = async () => {
      // The wait must come before removeFolder: mails still listed as leaving would otherwise be
      // removed together with the folder.
      if (!(await waitForMoves(folderId, title, 'mail.remove.folder.err'))) return failed;
      const result = await mailSDK.removeFolder({ folderId });
      // A folder that still has subfolders gets a message of its own; other errors share the
      // general one. The key matters only if the result is an error.
      const hasSubfolders =
        result.isErr() &&
        result.value.code === GlobalErrCode.MAIL_CANNOT_REMOVE_FOLDER_HAS_SUBFOLDER;
      return report(withoutTraceId(result), {
        failureKey: hasSubfolders
          ? 'mail.remove.folder.err.contain.subfolder'
          : 'mail.remove.folder.err',
      });
    };
    return { title, action };
  }
  return { getAction };
}

export function useRemoveFolderAction(folderId: string | undefined): MenuAction {
  useNavigation();
  return useRemoveFolderActionComposer().getAction({ folderId });
}

export function useClearFolderActionComposer() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const whileBusy = useWhileBusy();
  const waitForMoves = useWaitForMoves();
  const report = useReportOutcome();

  function getAction({ folderId }: { folderId?: string }): MenuAction {
    const title = t('mail.nav.menu.clear.folder');
    // Unlike removal, clearing needs no custom folder: an id is enough, so system folders can be
    // cleared too.
    if (!folderId) return { title };
    const action = async () => {
      // As with removal, the wait comes first. Only then does clearFolder start, so it can't take
      // mails that are about to move elsewhere.
      if (!(await waitForMoves(folderId, title, 'mail.clear.folder.err'))) return failed;
      return report(await whileBusy(title, mailSDK.clearFolder({ folderId })), {
        successText: t('mail.clear.folder.success'),
        failureKey: 'mail.clear.folder.err',
      });
    };
    return { title, action };
  }
  return { getAction };
}

export const useClearFolderAction = (folderId: string | undefined) =>
  useClearFolderActionComposer().getAction({ folderId });

/** `renameFolder` opens the editor that takes the new name. */
export function useRenameNavItemActionComposer() {
  const { t } = useTranslation();
  const { getNavigationData } = useGetNavigationData();

  function getAction(
    { type, id }: NavItemIdentity,
    renameFolder?: (folder: { folderId: string; originName: string }) => void,
  ): MenuAction {
    const title = t('misctext.rename');
    // Items of other types are not looked up by id and end without an action.
    const folder = type === MailNavType.Folder ? getNavigationData().foldersIdMap[id] : undefined;
    // isCustomFolder returns a plain boolean and doesn't narrow the type, so the separate check of
    // folder is needed for folder.name below.
    if (!renameFolder || !folder || !isCustomFolder(folder)) return { title };
    const action = async () => {
      renameFolder({ folderId: id, originName: folder.name });
      // Success means that the editor was asked to open, not that the folder has a new name.
      return succeeded;
    };
    return { title, action };
  }
  return { getAction };
}

export function useCreateSubFolderActionComposer(
  createSubFolder: (parent: { parentFolderId: string }) => void,
) {
  const { t } = useTranslation();

  function getAction({ id }: { id: string }): MenuAction {
    const title = t('mail.nav.menu.create.subfolder');
    // The id alone is tested here, without a lookup, so this composer needs no navigation data.
    if (isSystemFolderId(id)) return { title };
    const action = async () => {
      createSubFolder({ parentFolderId: id });
      return succeeded;
    };
    return { title, action };
  }
  return { getAction };
}
