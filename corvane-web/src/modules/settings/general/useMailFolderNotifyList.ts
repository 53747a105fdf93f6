import { SystemFolderIds } from 'corvane-core-sdk/constants';
import {
  type FolderTreeEntry,
  generateCustomFoldersTree,
  useNavigation,
} from '#web/modules/mail/index.ts';

export interface FolderNotifyItem {
  id: string;
  notify: boolean;
  /** The names from the top folder down; absent for the inbox. */
  relativeName?: readonly string[];
}

/** The inbox, then the user's own folders depth first. */
export function useMailFolderNotifyList(): FolderNotifyItem[] {
  const { navigationData } = useNavigation();
  const { foldersIdMap } = navigationData;

  function walk(nodes: FolderTreeEntry[], parentPath: string[]): FolderNotifyItem[] {
    return nodes.flatMap(({ id, children }) => {
      const folder = foldersIdMap[id];
      if (!folder) return [];
      const relativeName = [...parentPath, folder.name];
      return [{ id, notify: folder.notify, relativeName }, ...walk(children, relativeName)];
    });
  }

  const inbox = foldersIdMap[SystemFolderIds.inbox];
  const own = walk(generateCustomFoldersTree(navigationData), []);
  return inbox ? [{ id: inbox.id, notify: inbox.notify }, ...own] : own;
}
