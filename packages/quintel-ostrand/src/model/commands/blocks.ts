/*
 * Wraps up changes to blocks and inlines as sequences of smaller node commands. The unwrapping
 * commands read the document once, collect the matching nodes, and then dissolve them one after
 * another by key, because keys still fit after earlier moves have shifted the paths. Steps that
 * belong together run inside `withoutNormalizing`, so that no normalizing comes between them and
 * meets a half-finished tree.
 */
import type { EditorController } from '../EditorController.ts';
import { Block } from '../Element.ts';
import { NodeNotFoundError } from '../errors.ts';
import type { NodeProperties } from '../Operation.ts';
import { type NodePath, Path } from '../Path.ts';
import { type AnyPoint, TextPoint } from '../Point.ts';
import { Selection } from '../Selection.ts';
import { unwrapTpl } from '../selectionTests.ts';
import { select } from './caret.ts';
import { tidyLine } from './lines.ts';
import { isBlockMatch, isInlineMatch, type NodeMatch, toNodeMatch } from './nodeMatch.ts';
import {
  insertNodeByPath,
  moveNodeByKey,
  moveNodeByPath,
  removeNodeByKey,
  removeNodeByPath,
  splitNodeByPath,
} from './nodes.ts';

// Commands on the blocks and inlines around a range.

/** Lifts a node out of its parent, which is split around it or removed when nothing is left. */
export function unwrapNodeByPath(controller: EditorController, path: NodePath) {
  const { document } = controller.value;
  document.assertNodeByPath(path);
  const parentPath = Path.parent(path);
  const parent = document.assertElementByPath(parentPath);
  // The parent is the document itself, so there is nothing to be lifted out of.
  if (parentPath.length === 0) {
    throw new NodeNotFoundError('unwrapNodeByPath', 'parent to leave', path);
  }
  const grandparentPath = Path.parent(parentPath);
  const index = path.at(-1) ?? 0;
  const parentIndex = parentPath.at(-1) ?? 0;
  return controller.withOpContext(unwrapTpl(), () => {
    controller.withoutNormalizing(() => {
      const isFirst = index === 0;
      const isLast = index === parent.nodes.length - 1;
      // A first child moves to the parent's own index and pushes the parent back. A last child
      // goes behind it, which leaves the parent's path valid, so an only child's empty parent can
      // then be removed by that path.
      if (isFirst && !isLast) {
        moveNodeByPath(controller, path, grandparentPath, parentIndex);
      } else if (isLast) {
        moveNodeByPath(controller, path, grandparentPath, parentIndex + 1);
        if (isFirst) removeNodeByPath(controller, parentPath);
      } else {
        // Splitting at the node makes it the first child of the second half. With a, b and c in
        // the parent at [2], lifting b gives a in [2] and b, c in [3]; moving [3, 0] to [3] then
        // puts b between the halves.
        splitNodeByPath(controller, parentPath, index);
        const second = [...Path.increment(parentPath), 0];
        moveNodeByPath(controller, second, grandparentPath, parentIndex + 1);
      }
    });
  });
}

/** Puts the children of an element into its place. */
function dissolve(controller: EditorController, key: string): void {
  // Read anew on each call, since dissolving another element before may have changed the parent or
  // the index.
  const { document } = controller.value;
  const element = document.assertElement(key);
  const parent = document.assertParent(key);
  const index = parent.nodes.indexOf(element);
  // Each child lands in front of the element and pushes it back by one, which keeps the order. For
  // an element at 1 holding x and y, x goes to 1, y to 2, and the emptied element stands at 3
  // until it is removed.
  for (const [place, child] of element.nodes.entries()) {
    moveNodeByKey(controller, child.key, parent.key, index + place);
  }
  removeNodeByKey(controller, key);
}

/** Removes the matching blocks around the range, but not what they hold. */
export function unwrapBlockAtRange(
  controller: EditorController,
  range: Selection,
  propertiesOrType: NodeMatch | string,
) {
  const { document } = controller.value;
  const properties = toNodeMatch(propertiesOrType);
  // Only the closest match of each leaf block is taken, so of several nested matches around it one
  // call removes one level.
  const blocks = document
    .getLeafBlocksAtRange(range)
    .map(({ key }) => document.getClosest(key, (node) => isBlockMatch(node, properties)));
  return controller.withoutNormalizing(() => {
    // Leaf blocks that share a wrapper yield the same node, and the set keeps it from being
    // dissolved twice.
    for (const block of new Set(blocks)) if (block) dissolve(controller, block.key);
  });
}

export function unwrapBlock(controller: EditorController, propertiesOrType: NodeMatch | string) {
  return unwrapBlockAtRange(controller, controller.value.selection, propertiesOrType);
}

export function unwrapBlockByPath(
  controller: EditorController,
  path: NodePath,
  properties: NodeMatch,
) {
  // The node is turned into a range from its first text to its last, and without texts nothing
  // happens. As the search climbs from the leaf blocks, the match can also be an ancestor of the
  // node at the path.
  const node = controller.value.document.assertNodeByPath(path);
  const [first, last] = [node.getFirstText(), node.getLastText()];
  if (!first || !last) return controller;
  const range = Selection.create({
    anchor: { key: first.key, offset: 0 },
    focus: { key: last.key, offset: last.text.length },
  });
  return unwrapBlockAtRange(controller, range, properties);
}

export function unwrapBlockByKey(
  controller: EditorController,
  key: string,
  propertiesOrType: NodeMatch | string,
) {
  const path = controller.value.document.assertPath(key);
  return unwrapBlockByPath(controller, path, toNodeMatch(propertiesOrType));
}

/** Removes the matching inlines in the range, also nested ones, but not what they hold. */
export function unwrapInlineAtRange(
  controller: EditorController,
  range: Selection,
  properties: NodeMatch,
) {
  const { document } = controller.value;
  // Texts under the same inline find it repeatedly; the set holds each key once, and all are
  // gathered before the first move.
  const inlines = new Set<string>();
  for (const text of document.getTextsAtRange(range)) {
    for (const { key } of document
      .getAncestors(text.key)
      .reverse()
      .filter((node) => isInlineMatch(node, properties))) {
      inlines.add(key);
    }
  }
  return controller.withoutNormalizing(() => {
    for (const key of inlines) dissolve(controller, key);
    // Lines are tidied only if an inline was dissolved. The blocks come from the document read at
    // the start, where the range still fits, and their keys outlast the removal of inlines.
    if (inlines.size === 0) return;
    for (const { key } of document.getLeafBlocksAtRange(range)) tidyLine(controller, key);
  });
}

/**
 * Changes the blocks of a selection. One that ends at the very start of a block doesn't include
 * that block.
 */
export function setBlocksAtRange(
  controller: EditorController,
  selection: Selection,
  properties: NodeProperties,
) {
  const { document } = controller.value;
  const { start, end } = selection.convertToTextPoints(document);
  const blocks = document.getLeafBlocksAtRange(selection);
  // The last block is left out only if the start also stands at the front of its block. From the
  // front of one paragraph to the front of the next, just the first changes; from the middle of
  // the first, both do. A start inside a void node rules it out as well.
  const isHanging =
    selection.isExpanded &&
    blocks.length > 1 &&
    !document.hasVoidParent(start.key, controller) &&
    start.offset === 0 &&
    document.getClosestBlock(start.key)?.getFirstNode().key === start.key &&
    end.offset === 0 &&
    document.getClosestBlock(end.key)?.getFirstNode().key === end.key;
  return controller.withoutNormalizing(() => {
    for (const { key } of isHanging ? blocks.slice(0, -1) : blocks) {
      controller.command('setNodeByKey', key, properties);
    }
  });
}

/** Inserts an empty paragraph beside a block, with the caret in it. */
export function insertEmptyBlock(controller: EditorController, at: AnyPoint) {
  const { document } = controller.value;
  const node = document.getNode(at.key);
  const path = document.getPath(at.key);
  // The point has to name a block itself; for a text or an unknown key nothing is inserted.
  if (!Block.isBlock(node) || !path) return controller;
  const isBefore = at.isEdgePoint && at.edge === 'before';
  const block = Block.createDefaultBlock();
  // For a block at index 3, the 'before' edge inserts at 3 and pushes it back, while other points
  // insert at 4.
  insertNodeByPath(controller, Path.parent(path), (path.at(-1) ?? 0) + (isBefore ? 0 : 1), block);
  const point = new TextPoint({ key: block.getFirstNode().key, offset: 0 });
  return select(controller, Selection.at(point));
}
