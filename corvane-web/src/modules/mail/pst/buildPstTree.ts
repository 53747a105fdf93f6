/*
 * Turns the custom folders of a mailbox's navigation data into a tree model with a single root.
 * The folder entries are walked recursively, and each node is also entered in a map under its
 * occurrence id, so that the map and the tree share the same node objects.
 */
import type { NavigationValue } from 'corvane-core-sdk';
import { type FolderTreeEntry, generateCustomFoldersTree } from '../navigation/folderTree.ts';
import { buildItemNode, buildSectionNode } from '../navigation/model/nodeBuilders.ts';
import {
  createOccurrenceId,
  type NavigationTreeModel,
  type NavigationTreeNode,
} from '../navigation/model/treeNode.ts';

const section = 'folder';

/** One section, named after the mailbox, with its folders. */
export function buildPstTree(
  name: string,
  navigation: NavigationValue,
  unnamed: string,
): NavigationTreeModel {
  const nodesByOccurrenceId = new Map<string, NavigationTreeNode>();
  const itemLabels = { system: new Map<string, string>(), unnamed };

  function register(node: NavigationTreeNode) {
    nodesByOccurrenceId.set(node.occurrenceId, node);
    return node;
  }

  // Children are built before their parent node exists, so its occurrence id is computed from the
  // folder and passed down.
  function build(entries: FolderTreeEntry[], parentOccurrenceId: string): NavigationTreeNode[] {
    return entries.flatMap(({ id, children }) => {
      const folder = navigation.foldersIdMap[id];
      // An entry without a folder in the map is dropped along with its children, as they are never
      // visited.
      if (!folder) return [];
      const node = buildItemNode(
        folder,
        { section, parentOccurrenceId, itemLabels },
        {
          children: build(children, createOccurrenceId(section, folder)),
          isDraggable: false,
          count: folder.unreadCount,
          countType: 'unread',
        },
      );
      return register(node);
    });
  }

  const folders = build(generateCustomFoldersTree(navigation), createOccurrenceId(section));
  const root = register(buildSectionNode(section, name, folders));
  return { roots: [root], nodesByOccurrenceId, enableTagOrder: false };
}
