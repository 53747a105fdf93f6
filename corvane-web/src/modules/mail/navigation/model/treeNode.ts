import type { INavItem, NavItemIdentity } from 'corvane-core-sdk';
import { MailNavType } from 'corvane-interface';

export const MailNavSectionType = {
  Favourite: 'fav',
  Folder: 'folder',
  Tag: 'tag',
  PopAccount: 'pop',
  Function: 'function',
} as const;

export const treeSections = [
  'favorite',
  MailNavSectionType.Folder,
  MailNavSectionType.Tag,
  MailNavSectionType.PopAccount,
  MailNavSectionType.Function,
] as const;
export type TreeSection = (typeof treeSections)[number];

export const functionIds = ['searchAttachment', 'largeAttachment', 'mailAudit'] as const;
export type FunctionId = (typeof functionIds)[number];

export interface NavigationTreeNode {
  /** Identifies one appearance: the inbox has one among the favourites and one among the folders. */
  occurrenceId: string;
  parentOccurrenceId?: string;
  section: TreeSection;
  kind: 'section' | 'item' | 'function';
  label: string;
  domain?: NavItemIdentity;
  item?: INavItem;
  functionId?: FunctionId;
  children: readonly NavigationTreeNode[];
  isDraggable: boolean;
  isSystem: boolean;
  hasNewMail: boolean;
  count?: number;
  countType?: 'unread' | 'total';
}

export type ItemNode = NavigationTreeNode & { domain: NavItemIdentity; item: INavItem };

export interface NavigationTreeModel {
  roots: readonly NavigationTreeNode[];
  nodesByOccurrenceId: ReadonlyMap<string, NavigationTreeNode>;
  favoriteRootId?: string;
  tagRootId?: string;
  enableTagOrder: boolean;
}

export const getItemLabelKey = ({ type, id }: NavItemIdentity) => `${type}:${id}`;

export const createOccurrenceId = (section: TreeSection, item?: NavItemIdentity) =>
  item ? `${section}:${getItemLabelKey(item)}` : section;

export const createFunctionOccurrenceId = (functionId: FunctionId) => `function:${functionId}`;

export const isDomainItemNode = (node: NavigationTreeNode | undefined): node is ItemNode =>
  node?.kind === 'item' && node.domain !== undefined;

export const isFolderItemNode = (node: NavigationTreeNode | undefined): node is ItemNode =>
  isDomainItemNode(node) && node.domain.type === MailNavType.Folder;

export const isTagSectionNode = (node: NavigationTreeNode | undefined): node is ItemNode =>
  isDomainItemNode(node) && node.section === 'tag';

/** Folders that don't count their own unread mail, such as the deleted one, leave out that below, too. */
export const hasUnreadBelow = ({ countType, children }: NavigationTreeNode): boolean =>
  countType === 'unread' &&
  children.some(
    (child) => (child.countType === 'unread' && Boolean(child.count)) || hasUnreadBelow(child),
  );

export const isSameItem = (a: NavItemIdentity, b: NavItemIdentity) =>
  a.type === b.type && a.id === b.id;

/** From the node's parent up to its section. */
export function getAncestorIds(model: NavigationTreeModel, occurrenceId: string): string[] {
  const parentId = model.nodesByOccurrenceId.get(occurrenceId)?.parentOccurrenceId;
  return parentId === undefined ? [] : [parentId, ...getAncestorIds(model, parentId)];
}
