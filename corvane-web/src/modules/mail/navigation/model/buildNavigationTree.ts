/*
 * Builds the sidebar's tree section by section from the navigation data, then swaps in nodes of
 * the previous tree wherever nothing changed. Every node passes through `register`, which also
 * fills the index by occurrence id. Sections without children are mostly left out, so a root's id
 * in the result may be undefined.
 */
import type { NavigationValue } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { generateFolderIdsTree, generatePopFoldersTree } from '../folderTree.ts';
import {
  buildFlatItemNode,
  buildFolderNodesFromTree,
  buildFunctionNodes,
  buildSectionNode,
  type FunctionLabels,
  type ItemLabels,
} from './nodeBuilders.ts';
import {
  createOccurrenceId,
  type NavigationTreeModel,
  type NavigationTreeNode,
  type TreeSection,
  treeSections,
} from './treeNode.ts';

/** The system folders that follow the inbox. */
export const FixedFolderIdsInFoldersNav: readonly string[] = [
  SystemFolderIds.draft,
  SystemFolderIds.sentitems,
  SystemFolderIds.deleted,
  SystemFolderIds.spam,
];

export interface TreeLabels {
  sections: Record<TreeSection, string>;
  items: ItemLabels;
  functions: FunctionLabels;
}

/** Keeps the nodes of `previous` that haven't changed, so that their rows don't re-render. */
export function buildNavigationTree(
  data: NavigationValue,
  labels: TreeLabels,
  previous?: NavigationTreeModel,
): NavigationTreeModel {
  const nodesByOccurrenceId = new Map<string, NavigationTreeNode>();
  function register(built: NavigationTreeNode): NavigationTreeNode {
    // Children go first: once unchanged ones are swapped for their old objects, the parent can
    // compare them by identity. Registering the parent first would find new children each time and
    // replace every branch.
    if (built.children.length > 0) built.children = built.children.map(register);
    // Matched by occurrence id, so an item shown in two sections is compared with its own former
    // row in each.
    const before = previous?.nodesByOccurrenceId.get(built.occurrenceId);
    const node = before && isSameNode(before, built) ? before : built;
    nodesByOccurrenceId.set(node.occurrenceId, node);
    return node;
  }

  // After an error an empty tag section is therefore dropped like any other.
  const isComplete = !data.isLoading && !data.error;
  const roots = treeSections.flatMap((section) => {
    // While loading, favorites are the one section that may show.
    if (data.isLoading && section !== 'favorite') return [];
    const children = buildSectionChildren(section, data, labels);
    // An empty tag section stays for its "new tag" button.
    if (children.length === 0 && !(section === 'tag' && isComplete)) return [];
    // Reads the direct children; how far a dot climbs from below is settled when their nodes are
    // built.
    const hasNewMail = children.some((child) => child.hasNewMail);
    return register(buildSectionNode(section, labels.sections[section], children, hasNewMail));
  });

  // Undefined for a section that was left out, so callers must allow for a missing root.
  const findRootId = (section: TreeSection) =>
    roots.find((root) => root.section === section)?.occurrenceId;
  return {
    roots,
    nodesByOccurrenceId,
    favoriteRootId: findRootId('favorite'),
    tagRootId: findRootId('tag'),
    enableTagOrder: data.enableTagOrder,
  };
}

function buildSectionChildren(section: TreeSection, data: NavigationValue, labels: TreeLabels) {
  const { foldersIdMap } = data;
  const parentOccurrenceId = createOccurrenceId(section);
  const placement = { section, parentOccurrenceId, itemLabels: labels.items, foldersIdMap };
  switch (section) {
    case 'favorite':
      return data.favoriteItems.map((item) => buildFlatItemNode(item, placement));
    case 'folder': {
      // One tree for both kinds, so that a custom folder can hang below a system folder.
      const custom = data.folders.filter(
        ({ isSystem, isPopAccount }) => !isSystem && !isPopAccount,
      );
      // This order, not that of `data.folders`, sets the order of the rows. System ids absent from
      // the map are skipped by the tree builder.
      const ids = [
        SystemFolderIds.inbox,
        ...FixedFolderIdsInFoldersNav,
        ...custom.map(({ id }) => id),
      ];
      return buildFolderNodesFromTree(generateFolderIdsTree(ids, foldersIdMap), placement);
    }
    // A tag must be both a system tag and a permanent favorite to be left out here; either alone
    // keeps it.
    case 'tag':
      return data.tags
        .filter(({ isSystem, isAlwaysFavorite }) => !(isSystem && isAlwaysFavorite))
        .map((tag) => buildFlatItemNode(tag, placement));
    case 'pop':
      return buildFolderNodesFromTree(generatePopFoldersTree(data), placement);
    case 'function':
      return buildFunctionNodes(labels.functions, parentOccurrenceId);
  }
}

/** The count and its type follow from the item. */
function isSameNode(a: NavigationTreeNode, b: NavigationTreeNode): boolean {
  // Section nodes without an item compare as two empty objects, which are equal. Comparing
  // children with `===` works because `register` has already settled them, so one changed leaf
  // replaces each ancestor up to the root.
  return (
    a.label === b.label &&
    a.parentOccurrenceId === b.parentOccurrenceId &&
    a.hasNewMail === b.hasNewMail &&
    hasSameFields(a.item ?? {}, b.item ?? {}) &&
    a.children.length === b.children.length &&
    a.children.every((child, index) => child === b.children[index])
  );
}

function hasSameFields<Item extends object>(a: Item, b: Item): boolean {
  // The comparison is shallow: a field holding a new object or array counts as a change even if
  // its contents are equal.
  for (const field in b) if (a[field] !== b[field]) return false;
  return true;
}
