import type { Operation } from '../model/index.ts';
import { type Document, Element, type Node, type NodePath, Path, Text } from '../model/index.ts';

/** Collects the keys of the nodes that an operation changed. */
export function addDirtyKeys(
  operation: Operation,
  { before, after }: { before: Document; after: Document },
  keys: Set<string>,
): void {
  const addPath = (path: NodePath, { root = after, hasRoot = true } = {}) => {
    if (hasRoot) keys.add(root.key);
    let node: Node | undefined = root;
    for (const index of path) {
      node = node instanceof Element ? node.getChild(index) : undefined;
      if (!node) return;
      keys.add(node.key);
    }
  };
  switch (operation.type) {
    case 'set_selection':
    case 'noop':
      return;
    case 'insert_node':
      addPath(operation.path);
      addKeysOf(operation.node, keys);
      return;
    case 'remove_node':
      addPath(Path.parent(operation.path));
      return;
    case 'split_node':
      addPath(operation.path);
      addPath(Path.increment(operation.path));
      return;
    case 'merge_node':
      addPath(Path.decrement(operation.path));
      return;
    case 'move_node':
      addPath(Path.parent(operation.path), { root: before });
      addPath(Path.getMoveTarget(operation.path, operation.newPath));
      return;
    case 'set_node':
      addPath(operation.path);
      return;
    default:
      // A document has no rule about its characters: typing must not check all of its blocks.
      addPath(operation.path, { hasRoot: false });
  }
}

/** The node's own key, and then those below it. */
export function addKeysOf(node: Node, keys: Set<string>): void {
  keys.add(node.key);
  if (node instanceof Element) node.forEachDescendant(({ key }) => keys.add(key));
}

/** The element's key and those of its descendants that changed since the previous version. */
export function getDirtyKeysFromElementDiff(element: Node, previous: Node | undefined): string[] {
  if (element === previous) return [];
  if (element instanceof Text) return [element.key];
  if (!(previous instanceof Element)) return keysBelow(element);
  const keys = [element.key];
  for (const [index, child] of element.nodes.entries()) {
    // Most children are where they were, and need no search.
    if (previous.getChild(index) === child) continue;
    const counterpart = previous.getNode(child.key);
    if (counterpart !== child) {
      for (const key of getDirtyKeysFromElementDiff(child, counterpart)) keys.push(key);
    }
  }
  return keys;
}

/**
 * Also counts a child whose place changed.
 * @deprecated A moved child is as valid as before.
 */
export function getDirtyKeysFromElementDiffStrictly(
  element: Node,
  previous: Node | undefined,
  key: string = element.key,
  previousKey: string | undefined = previous?.key,
): string[] {
  if (element === previous && key === previousKey) return [];
  if (element instanceof Text) return [element.key];
  if (!(previous instanceof Element)) return keysBelow(element);
  const keys = [element.key];
  for (const [index, child] of element.nodes.entries()) {
    const counterpart = previous.getNode(child.key);
    const formerKey = previous.nodes[index]?.key;
    if (counterpart !== child || formerKey !== child.key) {
      keys.push(...getDirtyKeysFromElementDiffStrictly(child, counterpart, child.key, formerKey));
    }
  }
  return keys;
}

/** The keys of all descendants, and then the node's own. */
export function keysBelow(node: Node): string[] {
  if (node instanceof Text) return [node.key];
  const keys: string[] = [];
  node.forEachDescendant(({ key }) => keys.push(key));
  keys.push(node.key);
  return keys;
}
