import type { EditorController } from '../EditorController.ts';
import { Block, Element, type ElementFields, type Node } from '../Element.ts';
import { NodeNotFoundError } from '../errors.ts';
import type { NodeProperties } from '../Operation.ts';
import { type NodePath, Path } from '../Path.ts';
import type { AnyPoint } from '../Point.ts';
import { Selection } from '../Selection.ts';
import { pointAtEndOfNode, pointAtStartOfNode } from '../selectionTests.ts';
import { select } from './caret.ts';

// Commands on single nodes, by path or by key. Each returns the controller.

const pathOf = (controller: EditorController, key: string) =>
  controller.value.document.assertPath(key);

export function insertNodeByPath(
  controller: EditorController,
  parentPath: NodePath,
  index: number,
  node: Node,
) {
  return controller.applyOperation({ type: 'insert_node', path: [...parentPath, index], node });
}

export function insertNodeByKey(
  controller: EditorController,
  parentKey: string,
  index: number,
  node: Node,
) {
  return insertNodeByPath(controller, pathOf(controller, parentKey), index, node);
}

/** Removes a node and keeps the caret beside it. */
export function removeNodeByPath(controller: EditorController, path: NodePath) {
  const { document, selection } = controller.value;
  const node = document.assertNodeByPath(path);
  const previous = document.getPreviousNodeByPath(path);
  const next = document.getNextNodeByPath(path);
  // The document can't know where the caret may stand at the edge of a picture.
  const refuge = previous
    ? pointAtEndOfNode(controller, previous)
    : next && pointAtStartOfNode(controller, next);
  const isInside = ({ key }: AnyPoint) =>
    key === node.key || (node instanceof Element && node.hasNode(key));
  const isAffected = isInside(selection.anchor) || isInside(selection.focus);
  const move = (point: AnyPoint) => (refuge && isInside(point) ? refuge : point);
  const moved =
    refuge && isAffected
      ? Selection.create({ anchor: move(selection.anchor), focus: move(selection.focus) })
      : null;
  // Undoing the removal brings this selection back.
  if (isAffected) select(controller, selection, true);
  controller.applyOperation({ type: 'remove_node', path, node });
  return moved ? select(controller, moved) : controller;
}

export function removeNodeByKey(controller: EditorController, key: string) {
  return removeNodeByPath(controller, pathOf(controller, key));
}

/** Moves a node to an index of another parent, counted before the node leaves its old place. */
export function moveNodeByPath(
  controller: EditorController,
  path: NodePath,
  newParentPath: NodePath,
  newIndex: number,
) {
  const newPath = [...newParentPath, newIndex];
  if (Path.isEqual(path, newPath)) return controller;
  return controller.applyOperation({ type: 'move_node', path, newPath });
}

export function moveNodeByKey(
  controller: EditorController,
  key: string,
  newParentKey: string,
  newIndex: number,
) {
  const newParentPath = pathOf(controller, newParentKey);
  return moveNodeByPath(controller, pathOf(controller, key), newParentPath, newIndex);
}

export function setNodeByPath(
  controller: EditorController,
  path: NodePath,
  properties: NodeProperties,
) {
  return controller.applyOperation({ type: 'set_node', path, properties });
}

export function setNodeByKey(
  controller: EditorController,
  key: string,
  properties: NodeProperties,
) {
  return setNodeByPath(controller, pathOf(controller, key), properties);
}

export function splitNodeByPath(
  controller: EditorController,
  path: NodePath,
  position: number,
  properties?: NodeProperties,
) {
  return controller.applyOperation({
    type: 'split_node',
    path,
    position,
    ...(properties && { properties }),
  });
}

/** Splits a text, and every element between it and the block, which is split too. */
export function splitDescendantsByKey(
  controller: EditorController,
  blockKey: string,
  textKey: string,
  offset: number,
) {
  const blockPath = pathOf(controller, blockKey);
  const textPath = pathOf(controller, textKey);
  return controller.withoutNormalizing(() => {
    splitNodeByPath(controller, textPath, offset);
    for (let depth = textPath.length - 1; depth >= blockPath.length; depth -= 1) {
      splitNodeByPath(controller, textPath.slice(0, depth), (textPath[depth] ?? 0) + 1);
    }
  });
}

/** Joins a node onto the end of its previous sibling. */
export function mergeNodeByPath(controller: EditorController, path: NodePath) {
  return controller.applyOperation({ type: 'merge_node', path });
}

export interface NodeMatch {
  type?: string;
  data?: Readonly<Record<string, unknown>>;
}

export const toNodeMatch = (propertiesOrType: NodeMatch | string): NodeMatch =>
  typeof propertiesOrType === 'string' ? { type: propertiesOrType } : propertiesOrType;

function contains(whole: unknown, part: unknown): boolean {
  if (typeof part !== 'object' || part === null) return Object.is(whole, part);
  if (typeof whole !== 'object' || whole === null) return false;
  return Object.entries(part).every(([key, value]) => contains(Reflect.get(whole, key), value));
}

export function createIsNodeMatch(type?: 'block' | 'inline') {
  return (node: unknown, properties: NodeMatch): node is Element => {
    if (!(node instanceof Element)) return false;
    if (type === 'block' && !node.isBlock) return false;
    if (type === 'inline' && !node.isInline) return false;
    return node.type === properties.type && contains(node.data, properties.data ?? {});
  };
}

export const isBlockMatch = createIsNodeMatch('block');
export const isInlineMatch = createIsNodeMatch('inline');

export const unwrapTpl = () => 'ov/cmd/unwrap';

/** Lifts a node out of its parent, which is split around it or removed when nothing is left. */
export function unwrapNodeByPath(controller: EditorController, path: NodePath) {
  const { document } = controller.value;
  document.assertNodeByPath(path);
  const parentPath = Path.parent(path);
  const parent = document.assertElementByPath(parentPath);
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
      if (isFirst && !isLast) {
        moveNodeByPath(controller, path, grandparentPath, parentIndex);
      } else if (isLast) {
        moveNodeByPath(controller, path, grandparentPath, parentIndex + 1);
        if (isFirst) removeNodeByPath(controller, parentPath);
      } else {
        splitNodeByPath(controller, parentPath, index);
        const second = [...Path.increment(parentPath), 0];
        moveNodeByPath(controller, second, grandparentPath, parentIndex + 1);
      }
    });
  });
}

/** Puts the children of an element into its place. */
function dissolve(controller: EditorController, key: string): void {
  const { document } = controller.value;
  const element = document.assertElement(key);
  const parent = document.assertParent(key);
  const index = parent.nodes.indexOf(element);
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
  const blocks = document
    .getLeafBlocksAtRange(range)
    .map(({ key }) => document.getClosest(key, (node) => isBlockMatch(node, properties)));
  return controller.withoutNormalizing(() => {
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
  return unwrapBlockByPath(controller, pathOf(controller, key), toNodeMatch(propertiesOrType));
}

/** Removes the matching inlines in the range, also nested ones, but not what they hold. */
export function unwrapInlineAtRange(
  controller: EditorController,
  range: Selection,
  properties: NodeMatch,
) {
  const { document } = controller.value;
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
  const parent = document.getParent(at.key);
  if (!Block.isBlock(node) || !parent) return controller;
  const isBefore = at.isEdgePoint && at.edge === 'before';
  const block = Block.createDefaultBlock();
  const index = parent.nodes.indexOf(node) + (isBefore ? 0 : 1);
  insertNodeByKey(controller, parent.key, index, block);
  const key = block.getFirstNode().key;
  return select(
    controller,
    Selection.create({ anchor: { key, offset: 0 }, focus: { key, offset: 0 } }),
  );
}

export type { ElementFields };
