/*
 * Decides what a drop in the navigation tree means, without sending anything. The three resolvers
 * take the same model and intent, and return the arguments for a favourite, folder or tag move, or
 * `undefined` if the drop isn't theirs or changes nothing they allow. `isMailDropValid` answers
 * the separate question of whether dragged mail may land on an item.
 */
import { type INavItem, RootLevelParentFolderId } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import type { MailDragData } from '../../shared/dragData.ts';
import {
  getAncestorIds,
  isDomainItemNode,
  isFolderItemNode,
  isSameItem,
  isTagSectionNode,
  type NavigationTreeModel,
  type NavigationTreeNode,
} from '../model/treeNode.ts';
import type { DropPosition } from './dropFeedback.ts';

export interface NavigationDropIntent {
  dragOccurrenceId: string;
  targetOccurrenceId: string;
  position: DropPosition;
}

const findNode = (model: NavigationTreeModel, occurrenceId: string | undefined) =>
  occurrenceId === undefined ? undefined : model.nodesByOccurrenceId.get(occurrenceId);

/** Any item can be dropped between two favourites. */
export function resolveFavoriteDrop(model: NavigationTreeModel, intent: NavigationDropIntent) {
  const dragged = findNode(model, intent.dragOccurrenceId);
  if (intent.position === 'on' || !isDomainItemNode(dragged)) return undefined;

  // The dragged item is taken out by identity and not by occurrence, since the same folder or tag
  // can be dragged from its own section while it is also a favourite.
  const siblings = (findNode(model, model.favoriteRootId)?.children ?? [])
    .filter(isDomainItemNode)
    .filter(({ domain }) => !isSameItem(domain, dragged.domain));
  // No match means that the target is outside the favourites or is the dragged item itself.
  const index = siblings.findIndex((one) => one.occurrenceId === intent.targetOccurrenceId);
  if (index === -1) return undefined;
  // With favourites A, B, C, a drop after B gives C as the next item. After C there is none, and
  // `nextFavItem` is left out.
  const next = siblings[intent.position === 'before' ? index : index + 1];
  return { ...dragged.domain, ...(next && { nextFavItem: next.domain }) };
}

export function resolveFolderDrop(model: NavigationTreeModel, intent: NavigationDropIntent) {
  const { dragOccurrenceId, targetOccurrenceId, position } = intent;
  const dragged = findNode(model, dragOccurrenceId);
  const target = findNode(model, targetOccurrenceId);
  if (!isFolderItemNode(dragged) || !isFolderItemNode(target) || dragged === target) return;
  // Both ends must be ordinary folders of the folder section; a favourite's row or a system folder
  // is refused on either side.
  if ([dragged, target].some((node) => node.section !== 'folder' || node.isSystem)) return;
  // A folder can't move into its own subtree, which would cut that branch off from the root.
  if (getAncestorIds(model, targetOccurrenceId).includes(dragOccurrenceId)) return;

  const folderId = dragged.domain.id;
  if (position === 'on') return { folderId, newParentFolderId: target.domain.id };
  // Dropping beside a folder makes its parent the new parent. A parent node without a `domain`
  // stands for the root level.
  const parent = findNode(model, target.parentOccurrenceId);
  if (!parent) return;
  const nextSiblingFolderId =
    position === 'before'
      ? target.domain.id
      : getNextSiblingFolderId(parent, dragOccurrenceId, targetOccurrenceId);
  return {
    folderId,
    newParentFolderId: parent.domain?.id ?? RootLevelParentFolderId,
    ...(nextSiblingFolderId !== undefined && { nextSiblingFolderId }),
  };
}

export function getNextSiblingFolderId(
  parent: NavigationTreeNode,
  dragOccurrenceId: string,
  targetOccurrenceId: string,
): string | undefined {
  // Leaving out the dragged row keeps it from being its own next sibling: in A, B, C, dragging B
  // to after A must give C.
  const siblings = parent.children.filter(({ occurrenceId }) => occurrenceId !== dragOccurrenceId);
  const index = siblings.findIndex(({ occurrenceId }) => occurrenceId === targetOccurrenceId);
  const next = index === -1 ? undefined : siblings[index + 1];
  return isFolderItemNode(next) ? next.domain.id : undefined;
}

export function resolveTagDrop(model: NavigationTreeModel, intent: NavigationDropIntent) {
  const dragged = findNode(model, intent.dragOccurrenceId);
  if (!model.enableTagOrder || intent.position === 'on' || !isTagSectionNode(dragged)) return;

  const siblings = (findNode(model, model.tagRootId)?.children ?? [])
    .filter(isTagSectionNode)
    .filter((sibling) => sibling !== dragged);
  const index = siblings.findIndex((one) => one.occurrenceId === intent.targetOccurrenceId);
  if (index === -1) return;
  // With A and C left, a drop after A inserts at 1, between A and C. A drop before A inserts at 0,
  // where there is no previous tag, so `prevTagId` is omitted.
  const insertAt = intent.position === 'after' ? index + 1 : index;
  const prev = siblings[insertAt - 1];
  const next = siblings[insertAt];
  return {
    tagId: dragged.domain.id,
    ...(prev && { prevTagId: prev.domain.id }),
    ...(next && { nextTagId: next.domain.id }),
  };
}

export function isMailDropValid(
  { type, id }: Pick<INavItem, 'type' | 'id'>,
  { trait }: Pick<MailDragData, 'trait'>,
): boolean {
  // Mail from the drafts folder can't be dropped anywhere, and a search item takes no mail.
  if (type === MailNavType.SysSearch || trait.folderId === SystemFolderIds.draft) return false;
  // A folder also refuses mail it already holds, and drafts refuses all mail. Items that aren't
  // folders pass.
  return type !== MailNavType.Folder || (id !== trait.folderId && id !== SystemFolderIds.draft);
}
