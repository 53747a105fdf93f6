import type { EditorController } from '../EditorController.ts';
import { Element, type Node } from '../Element.ts';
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
