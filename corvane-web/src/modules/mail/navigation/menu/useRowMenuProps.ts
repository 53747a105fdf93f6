/*
 * Maps a tree row to the props of its menu and records which row has the menu open. The row's
 * section decides which getters it gets, and each getter composes its command when the menu asks
 * for it. The callback reads the composers through a ref, so it keeps its identity across renders
 * yet works with current commands.
 */
import { observable } from 'corvane-utils';
import { useCallback, useState } from 'react';
import { useLatest } from '#web/hooks/useLatest.ts';
import {
  useCreateSubFolderActionComposer,
  useRenameNavItemActionComposer,
} from '../commands/folderCommands.ts';
import {
  useMoveDownFavNavItemActionComposer,
  useMoveDownFolderActionComposer,
  useMoveFolderToNewParentActionComposer,
  useMoveUpFavNavItemActionComposer,
  useMoveUpFolderActionComposer,
  useSortFolderActionComposer,
} from '../commands/orderCommands.ts';
import type { FolderEditing } from '../commands/useFolderEditing.ts';
import type { NavigationTreeNode } from '../model/treeNode.ts';
import type { NavItemMenuProps } from './navItemMenuProps.ts';

/** Returns a `getMenuProps` that never changes, and the row whose menu is open. */
export function useRowMenuProps(
  editing: FolderEditing,
  createSubFolder: (parent: { parentFolderId: string }) => void,
) {
  // The lazy initializer creates it once. A new observable on each render would change the
  // callback that depends on it.
  const [menuOccurrence] = useState(() => observable<string | undefined>(undefined));
  const composers = {
    editing,
    rename: useRenameNavItemActionComposer(),
    favoriteUp: useMoveUpFavNavItemActionComposer(),
    favoriteDown: useMoveDownFavNavItemActionComposer(),
    folderUp: useMoveUpFolderActionComposer(),
    folderDown: useMoveDownFolderActionComposer(),
    newParent: useMoveFolderToNewParentActionComposer(),
    sort: useSortFolderActionComposer(),
    createSubFolder: useCreateSubFolderActionComposer(createSubFolder),
  };
  // The composers object is new on each render, so the getters must go through `latest.current`
  // when called instead of capturing it.
  const latest = useLatest(composers);

  const getMenuProps = useCallback(
    ({ domain, section, occurrenceId }: NavigationTreeNode): NavItemMenuProps | undefined => {
      // The host takes undefined as a sign to leave the native menu alone.
      if (!domain) return undefined;
      const common: NavItemMenuProps = {
        navType: domain.type,
        navId: domain.id,
        // Closing clears the value only if it still names this row, so a late close of row A can't
        // erase row B.
        onMenuVisibleChange(_target, open) {
          if (open) menuOccurrence.setValue(occurrenceId);
          else if (menuOccurrence.getValue() === occurrenceId) menuOccurrence.setValue(undefined);
        },
      };
      // One folder can appear among the favorites and the folders. The occurrence id makes editing
      // start in the row whose menu was used.
      const getRenameAction = () =>
        latest.current.rename.getAction(domain, (folder) =>
          latest.current.editing.start({ ...folder, occurrenceId }),
        );
      // Moving here changes the place among the favorites, not among the folders.
      if (section === 'favorite') {
        return {
          ...common,
          getRenameAction,
          getMoveUpAction: () => latest.current.favoriteUp.getAction(domain),
          getMoveDownAction: () => latest.current.favoriteDown.getAction(domain),
        };
      }
      // Rows of other sections keep the common props; a tag's rename entry comes from
      // `useTagEntries` instead.
      if (section !== 'folder') return common;
      return {
        ...common,
        getRenameAction,
        getMoveUpAction: () => latest.current.folderUp.getAction(domain),
        getMoveDownAction: () => latest.current.folderDown.getAction(domain),
        getMoveFolderToNewParentFolderAction: () => latest.current.newParent.getAction(domain),
        getSortSubFolderAction: () => latest.current.sort.getAction(domain),
        getCreateSubFolderAction: () => latest.current.createSubFolder.getAction(domain),
      };
    },
    [menuOccurrence],
  );
  return { getMenuProps, menuOccurrence };
}
