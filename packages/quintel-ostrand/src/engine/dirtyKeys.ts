import type { Operation } from '../model/index.ts';
import { type Document, Element, type Node, type NodePath, Path, Text } from '../model/index.ts';

/** The keys of the nodes that an operation changed, in the document after it. */
export function getDirtyKeysOfOperation(operation: Operation, document: Document): string[] {
  switch (operation.type) {
    case 'set_selection':
    case 'noop':
      return [];
    case 'insert_node':
      return [...keysOnPath(document, operation.path), ...keysBelow(operation.node)];
    case 'remove_node':
      return keysOnPath(document, Path.parent(operation.path));
    case 'split_node':
      return [
        ...keysOnPath(document, operation.path),
        ...keyAt(document, Path.increment(operation.path)),
      ];
    case 'merge_node':
      return keysOnPath(document, Path.decrement(operation.path));
    case 'move_node': {
      const { path, newPath } = operation;
      const isShifted = Path.isYounger(path, newPath) && !Path.isSibling(path, newPath);
      const target = isShifted ? Path.decrement(newPath, 1, path.length - 1) : newPath;
      return [...keysOnPath(document, Path.parent(path)), ...keysOnPath(document, target)];
    }
    default: {
      // A long document has no rule about its characters, so they don't make it check every block.
      const [root, ...keys] = keysOnPath(document, operation.path);
      return operation.path.length > 0 && operation.type !== 'set_node'
        ? keys
        : [root ?? '', ...keys];
    }
  }
}

/** The element's key and those of its descendants that changed since the previous version. */
export function getDirtyKeysFromElementDiff(element: Node, previous: Node | undefined): string[] {
  if (element === previous) return [];
  if (element instanceof Text) return [element.key];
  if (!(previous instanceof Element)) return keysBelow(element);
  const keys = [element.key];
  for (const child of element.nodes) {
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

/** The keys from the document down to the place, as far as it exists. */
function keysOnPath(document: Document, path: NodePath): string[] {
  const keys = [document.key];
  let node: Node | undefined = document;
  for (const index of path) {
    node = node instanceof Element ? node.getChild(index) : undefined;
    if (!node) break;
    keys.push(node.key);
  }
  return keys;
}

function keyAt(document: Document, path: NodePath): string[] {
  const node = document.getNodeByPath(path);
  return node ? [node.key] : [];
}
