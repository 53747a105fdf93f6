/*
 * Flattens the mail folder tree into the rows for which notifications can be switched. Folder ids
 * are first arranged as a tree, then walked from the top while the titles of the parents are
 * collected, so that each row carries its full path.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type FolderTreeEntry,
  generateFolderIdsTree,
  getNavTitle,
  useNavigation,
} from '#web/modules/mail/index.ts';

export interface FolderNotifyItem {
  id: string;
  notify: boolean;
  /** The names from the top folder down. */
  relativeName: readonly string[];
}

/** The inbox and the user's own folders, also those below a system folder, depth first. */
export function useMailFolderNotifyList(): FolderNotifyItem[] {
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
  const { folders, foldersIdMap } = navigationData;

  function walk(nodes: FolderTreeEntry[], parentPath: string[]): FolderNotifyItem[] {
    return nodes.flatMap(({ id, children }) => {
      const folder = foldersIdMap[id];
      // An id without folder data ends its branch: its children are not visited either.
      if (!folder) return [];
      const title = getNavTitle({ navType: MailNavType.Folder, navId: id }, navigationData, t);
      const relativeName = [...parentPath, title];
      const below = walk(children, relativeName);
      // A folder that isn't listed still passes its children on and its title stays in their path,
      // so a user folder below a system folder appears with that folder's name in front.
      const isListed = id === SystemFolderIds.inbox || !(folder.isSystem || folder.isPopAccount);
      return isListed ? [{ id, notify: folder.notify, relativeName }, ...below] : below;
    });
  }

  // A set keeps the first insertion, so the inbox is passed first and just once, even when folders
  // contains it too.
  const ids = new Set([SystemFolderIds.inbox, ...folders.map(({ id }) => id)]);
  return walk(generateFolderIdsTree([...ids], foldersIdMap), []);
}
