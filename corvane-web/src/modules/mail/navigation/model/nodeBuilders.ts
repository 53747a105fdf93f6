import type { IFolderNavItem, INavItem, NavigationValue } from 'corvane-core-sdk';
import { MailNavType } from 'corvane-interface';
import type { FolderTreeEntry } from '../folderTree.ts';
import { type DisplayNumber, getNavItemDisplayNumber, hasNavItemNewMailDot } from '../navCounts.ts';
import {
  createFunctionOccurrenceId,
  createOccurrenceId,
  type FunctionId,
  functionIds,
  getItemLabelKey,
  type NavigationTreeNode,
  type TreeSection,
} from './treeNode.ts';

export interface ItemLabels {
  /** By `getItemLabelKey`. */
  system: ReadonlyMap<string, string>;
  /** For a folder or tag whose name is blank. */
  unnamed: string;
}
export type FunctionLabels = Partial<Record<FunctionId, string>>;

interface Placement {
  section: TreeSection;
  parentOccurrenceId: string;
  itemLabels: ItemLabels;
}

type FolderPlacement = Placement & Pick<NavigationValue, 'foldersIdMap'>;

export function buildItemNode(
  item: INavItem,
  { section, parentOccurrenceId, itemLabels }: Placement,
  {
    children = [],
    isDraggable,
    hasNewMail = false,
    count,
    countType,
  }: Pick<NavigationTreeNode, 'isDraggable'> &
    Partial<Pick<NavigationTreeNode, 'children' | 'hasNewMail' | 'count' | 'countType'>>,
): NavigationTreeNode {
  const domain = { type: item.type, id: item.id };
  return {
    occurrenceId: createOccurrenceId(section, domain),
    parentOccurrenceId,
    section,
    kind: 'item',
    label:
      itemLabels.system.get(getItemLabelKey(domain)) ??
      (item.name.trim() ? item.name : itemLabels.unnamed),
    domain,
    item,
    children,
    isDraggable,
    isSystem: item.isSystem,
    hasNewMail,
    count,
    countType,
  };
}

function getNodeNumber(item: INavItem, section: TreeSection): DisplayNumber | undefined {
  if (section === 'pop') return { type: 'unread', number: item.unreadCount };
  const isPendingSmartTag = item.type === MailNavType.Tag && item.ai && !item.aiTagInitialized;
  return section === 'tag' && isPendingSmartTag ? undefined : getNavItemDisplayNumber(item);
}

export function buildFlatItemNode(item: INavItem, placement: Placement): NavigationTreeNode {
  const shown = getNodeNumber(item, placement.section);
  return buildItemNode(item, placement, {
    isDraggable: true,
    hasNewMail: hasNavItemNewMailDot(item),
    count: shown?.number,
    countType: shown?.type,
  });
}

/** `ancestorIds` guards against cycles; it is back to its initial content on return. */
export function buildFolderNode(
  folder: IFolderNavItem,
  treeItem: FolderTreeEntry | undefined,
  placement: FolderPlacement,
  ancestorIds = new Set<string>(),
): NavigationTreeNode {
  const { section } = placement;
  let children: NavigationTreeNode[] = [];
  if (treeItem?.children.length) {
    const below = { ...placement, parentOccurrenceId: createOccurrenceId(section, folder) };
    ancestorIds.add(folder.id);
    children = buildFolderNodesFromTree(treeItem.children, below, ancestorIds);
    ancestorIds.delete(folder.id);
  }
  const shown = getNodeNumber(folder, section);
  return buildItemNode(folder, placement, {
    children,
    isDraggable: true,
    hasNewMail:
      hasNavItemNewMailDot(folder) ||
      (section === 'folder' && children.some(({ hasNewMail }) => hasNewMail)),
    count: shown?.number,
    countType: shown?.type,
  });
}

export function buildFolderNodesFromTree(
  tree: readonly FolderTreeEntry[],
  placement: FolderPlacement,
  ancestorIds = new Set<string>(),
): NavigationTreeNode[] {
  return tree.flatMap((entry) => {
    const folder = placement.foldersIdMap[entry.id];
    if (!folder || ancestorIds.has(entry.id)) return [];
    return buildFolderNode(folder, entry, placement, ancestorIds);
  });
}

export function buildSectionNode(
  section: TreeSection,
  label: string,
  children: readonly NavigationTreeNode[],
  hasNewMail = false,
): NavigationTreeNode {
  return {
    occurrenceId: createOccurrenceId(section),
    section,
    kind: 'section',
    label,
    children,
    isDraggable: false,
    isSystem: false,
    hasNewMail,
  };
}

/** A function without a label is left out. */
export function buildFunctionNodes(
  labels: FunctionLabels,
  parentOccurrenceId: string,
): NavigationTreeNode[] {
  return functionIds.flatMap((functionId) => {
    const label = labels[functionId];
    if (!label) return [];
    return {
      occurrenceId: createFunctionOccurrenceId(functionId),
      parentOccurrenceId,
      section: 'function',
      kind: 'function',
      functionId,
      label,
      children: [],
      isDraggable: false,
      isSystem: false,
      hasNewMail: false,
    };
  });
}
