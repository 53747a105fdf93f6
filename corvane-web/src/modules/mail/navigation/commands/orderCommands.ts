/*
 * Builds the actions that change the order or the parent of folders and favorites. A move by one
 * step is expressed as the item to stand before, which findStep works out from the current list;
 * the navigation model then carries it out, and report turns its result into succeeded or failed.
 * Positions are taken when getAction runs, so an action kept across a change of order would still
 * use the old neighbor.
 */
import type { FolderSortType, NavItemIdentity, NavigationValue } from 'corvane-core-sdk';
import { isSystemFolderId } from 'corvane-core-sdk/constants';
import type { EitherResult } from 'corvane-err-utils';
import { failed, succeeded, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { lowerCaseFirstLetter } from '#web/utils/index.ts';
import type { MenuAction } from '../../commands/menuAction.ts';
import { isSameItem } from '../model/treeNode.ts';
import { isCustomFolder } from './folderCommands.ts';

type Direction = 'up' | 'down';
type FolderContext = { id: string };

function useOrderTools() {
  const { t } = useTranslation();
  const showError = useShowError();

  function report(title: string, result: EitherResult<unknown>) {
    // Success is silent, since the new order is visible in the tree.
    if (result.isOk()) return succeeded;
    const fallback = t('misctext.action.failed', { actionDesc: lowerCaseFirstLetter(title) });
    // An empty message falls back as well, because of ||. The rest of the error is kept when it is
    // shown.
    const message = result.value.message || fallback;
    showError({ ...result.value, message }, 'misctext.operate.fail');
    return failed;
  }
  return { t, report, navigation: useCoreSDK().mailSDK.getNavigationRM() };
}

/** What the item at `index` stands before after one step; undefined if it can't move that way. */
export function findStep<Item>(items: readonly Item[], index: number, direction: Direction) {
  // Covers an item that isn't in the list, the first one going up and the last one going down. An
  // empty list gives index -1 and ends here too.
  if (index === -1 || index === (direction === 'up' ? 0 : items.length - 1)) return undefined;
  // In [A, B, C], moving A down gives C, so A lands between B and C; index + 1 would leave it in
  // place. Moving B down gives next: undefined, meaning the end. The wrapping object keeps that
  // apart from a move that isn't possible.
  return { next: items[direction === 'up' ? index - 1 : index + 2] };
}

function getMovableSiblings({ folders, foldersIdMap }: NavigationValue, id: string) {
  // For an unknown id the parent is undefined. The folder itself is then missing from the list, so
  // its index is -1 and no move is offered.
  const parentId = foldersIdMap[id]?.parentId;
  // System folders and those of POP accounts are left out, so a step passes over them and a custom
  // folder moves relative to the next custom one.
  return folders.filter((folder) => folder.parentId === parentId && isCustomFolder(folder));
}

function useMoveFavComposer(direction: Direction) {
  const { t, report, navigation } = useOrderTools();

  function getAction({ type, id }: NavItemIdentity): MenuAction {
    const title = t(`misctext.move${direction}`);
    const { favoriteItems } = navigation.value;
    // Favorites can be of different types, so type and id are compared together.
    const index = favoriteItems.findIndex((item) => isSameItem(item, { type, id }));
    const step = findStep(favoriteItems, index, direction);
    if (!step) return { title };
    const move = { type, id, nextFavItem: step.next };
    return { title, action: async () => report(title, await navigation.moveFavItem(move)) };
  }
  return { getAction };
}

export const useMoveUpFavNavItemActionComposer = () => useMoveFavComposer('up');
export const useMoveDownFavNavItemActionComposer = () => useMoveFavComposer('down');

function useMoveFolderComposer(direction: Direction) {
  const { t, report, navigation } = useOrderTools();

  function getAction({ id }: FolderContext): MenuAction {
    const title = t(`misctext.move${direction}`);
    const siblings = getMovableSiblings(navigation.value, id);
    const index = siblings.findIndex((sibling) => sibling.id === id);
    const step = findStep(siblings, index, direction);
    if (!step) return { title };
    // An undefined sibling id asks for the last place among the siblings.
    const move = { folderId: id, nextSiblingFolderId: step.next?.id };
    return { title, action: async () => report(title, await navigation.moveFolder(move)) };
  }
  return { getAction };
}

export const useMoveUpFolderActionComposer = () => useMoveFolderComposer('up');
export const useMoveDownFolderActionComposer = () => useMoveFolderComposer('down');

export function useMoveFolderToNewParentActionComposer() {
  const { t, report, navigation } = useOrderTools();

  function getAction({ id }: FolderContext): MenuAction<{ newParentFolderId: string }> {
    const title = t('mail.nav.menu.move.folder');
    if (isSystemFolderId(id)) return { title };
    return {
      title,
      // The new parent arrives with the call, so one action serves whichever target the user
      // picks. No sibling is given, so the place within the new parent is left to the navigation
      // model.
      action: async ({ newParentFolderId }) =>
        report(title, await navigation.moveFolder({ folderId: id, newParentFolderId })),
    };
  }
  return { getAction };
}

/** Sorts the level that holds the folder, not its children. */
export function useSortFolderActionComposer() {
  const { t, report, navigation } = useOrderTools();

  function getAction({ id }: FolderContext): MenuAction<{ sortType: FolderSortType }> {
    const title = t('mail.nav.menu.sort.folders');
    const folder = navigation.value.foldersIdMap[id];
    // The lookup is needed as well as the test for system ids, because the parent whose level gets
    // sorted is read from the folder.
    if (isSystemFolderId(id) || !folder) return { title };
    return {
      title,
      action: async ({ sortType }) =>
        report(title, await navigation.sortFolders({ parentId: folder.parentId, sortType })),
    };
  }
  return { getAction };
}
