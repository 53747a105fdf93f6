import { Document } from '../Document.ts';
import type { EditorController } from '../EditorController.ts';
import { Block, Element, Inline, type Node } from '../Element.ts';
import { keyUtils } from '../keyUtils.ts';
import { isSelectableBlock } from '../nodeEdges.ts';
import { type NodePath, Path } from '../Path.ts';
import { TextPoint } from '../Point.ts';
import { Selection } from '../Selection.ts';
import { moveToEndOfNode, moveToStartOfNode, select } from './caret.ts';
import { deleteExpandedAtRange } from './deleteExpandedAtRange.ts';
import {
  getFragmentPattern,
  getInsertAtPattern,
  type InsertAtPattern,
  isBlockEmpty,
  isSameType,
  unwrapFragment,
} from './fragmentPatterns.ts';
import {
  canJoin,
  findOpenPlace,
  fitInto,
  getReceiver,
  getReceiverWithRoom,
  isVoid,
} from './fragmentPlaces.ts';
import { leaveLink, leaveVoid, splitBlockAt, tidyLine } from './lines.ts';
import {
  mergeNodeByPath,
  removeNodeByKey,
  splitDescendantsByKey,
  splitNodeByPath,
} from './nodes.ts';

// Inserting a cut-out piece of a document.

const insertNodesAt = (
  controller: EditorController,
  nodes: readonly Node[],
  parentPath: NodePath,
  index: number,
) => controller.insertSiblings([...parentPath, index], nodes);

/** Puts the children of one block in front of or behind those of another. */
export function mergeBlockToAnother(
  controller: EditorController,
  src: Element,
  dst: Element,
  to: 'start' | 'end',
) {
  const path = controller.value.document.assertPath(dst.key);
  return controller.withoutNormalizing(() => {
    insertNodesAt(controller, src.nodes, path, to === 'start' ? 0 : dst.nodes.length);
    const [firstOfOther] = dst.nodes;
    const last = src.nodes.at(-1);
    if (to === 'end' && last) moveToEndOfNode(controller, last);
    if (to === 'start' && firstOfOther) moveToStartOfNode(controller, firstOfOther);
  });
}

export function insertNodes(
  controller: EditorController,
  nodes: readonly Node[],
  start: Node,
  dir: 'before' | 'after',
) {
  const path = controller.value.document.assertPath(start.key);
  return controller.withoutNormalizing(() => {
    const index = (path.at(-1) ?? 0) + (dir === 'before' ? 0 : 1);
    insertNodesAt(controller, nodes, Path.parent(path), index);
    const last = nodes.at(-1);
    if (last) moveToEndOfNode(controller, last);
  });
}

/** Joins a block onto its previous sibling, and then the lines that meet inside. */
function joinAlike(controller: EditorController, path: NodePath): void {
  const { document } = controller.value;
  const previous = document.getPreviousSiblingByPath(path);
  const node = document.getNodeByPath(path);
  if (!Block.isBlock(previous) || !Block.isBlock(node) || !canJoin(controller, node, previous)) {
    return;
  }
  mergeNodeByPath(controller, path);
  joinAlike(controller, [...Path.decrement(path), previous.nodes.length]);
}

/** Splits a block and puts others between the halves. At both ends they join where they can. */
function insertIntoSplitBlock(
  controller: EditorController,
  blocks: readonly Node[],
  block: Element,
  start: TextPoint,
): void {
  const right = splitBlockAt(controller, block, start);
  const left = controller.value.document.assertElement(block.key);
  const leftPath = controller.value.document.assertPath(block.key);
  const [first, last] = [blocks[0], blocks.at(-1)];
  // A single block that could join is no block of its own, but text for the line.
  const isSingle = blocks.length === 1;
  const joinsLeft = !isSingle && first instanceof Element && canJoin(controller, first, left);
  const joinsRight = !isSingle && last instanceof Element && canJoin(controller, last, right);
  if (joinsLeft) {
    mergeBlockToAnother(controller, first, left, 'end');
    joinAlike(controller, [...leftPath, left.nodes.length]);
  }
  if (joinsRight) {
    mergeBlockToAnother(controller, last, right, 'start');
    joinAlike(controller, [...Path.increment(leftPath), last.nodes.length]);
  }
  const between = blocks.slice(joinsLeft ? 1 : 0, joinsRight ? -1 : undefined);
  insertNodesAt(controller, between, Path.parent(leftPath), (leftPath.at(-1) ?? 0) + 1);
  const end = last instanceof Element ? last.getLastNode() : last;
  // A block that joined another is no node of the document any more, but its texts are.
  if (last && end) moveToEndOfNode(controller, joinsRight ? end : last);

  const { document } = controller.value;
  for (const key of [start.key, end?.key ?? '']) {
    const line = document.getClosestBlock(key);
    if (line) tidyLine(controller, line.key);
  }
  // The split must not leave an empty line of its own making.
  if (!joinsLeft && isBlockEmpty(controller, left)) removeNodeByKey(controller, left.key);
  if (!joinsRight && isBlockEmpty(controller, right)) removeNodeByKey(controller, right.key);
}

/** Puts blocks at a caret: into an empty container, instead of an empty line, or beside or into a full one. */
function insertBlocks(
  controller: EditorController,
  blocks: readonly Node[],
  block: Node,
  start: TextPoint,
): void {
  const { document } = controller.value;
  const [first, last = first] = [blocks[0], blocks.at(-1)];
  if (!first || !last || !(block instanceof Element)) return;
  const isJoining =
    blocks.length > 1 && [first, last].some((node) => canJoin(controller, node, block));
  if (isJoining) {
    insertIntoSplitBlock(controller, blocks, block, start);
  } else if (isBlockEmpty(controller, block)) {
    const isContainer =
      controller.query('isEdgeSelectable', block) &&
      controller.query('isValidChild', block, first) !== false;
    if (isContainer) {
      insertNodesAt(controller, blocks, document.assertPath(block.key), 0);
      for (const { key } of block.nodes) removeNodeByKey(controller, key);
    } else {
      insertNodes(controller, blocks, block, 'after');
      removeNodeByKey(controller, block.key);
    }
    moveToEndOfNode(controller, last);
  } else if (start.isAtStartOfNode(block)) {
    insertNodes(controller, blocks, block, 'before');
  } else if (start.isAtEndOfNode(block)) {
    insertNodes(controller, blocks, block, 'after');
  } else {
    insertIntoSplitBlock(controller, blocks, block, start);
  }
}

/** Puts texts and inlines into the line of the caret. */
function insertIntoLine(
  controller: EditorController,
  nodes: readonly Node[],
  line: Element,
  start: TextPoint,
): void {
  const point = leaveLink(controller, line, start);
  const child = line.getFurthestAncestor(point.key);
  const last = nodes.at(-1);
  if (!child || !last) return;
  // A link can't hold another one.
  const isSplit = child instanceof Inline && nodes.some(Inline.isInline);
  const path = controller.value.document.assertPath(isSplit ? child.key : point.key);
  if (isSplit) splitDescendantsByKey(controller, child.key, point.key, point.offset);
  else splitNodeByPath(controller, path, point.offset);
  insertNodesAt(controller, nodes, Path.parent(path), (path.at(-1) ?? 0) + 1);
  moveToEndOfNode(controller, last);
  tidyLine(controller, line.key);
  if (!(last instanceof Inline)) return;
  // Typing goes on behind it.
  const next = controller.value.document.getNextSibling(last.key);
  if (next) select(controller, Selection.at(new TextPoint({ key: next.key, offset: 0 })));
}

/** Inserts a fragment at a caret; its nodes keep their keys. */
export function insertFragmentWithRealKeyAtRange(
  controller: EditorController,
  range: Selection,
  fragment: Document,
) {
  return controller.withoutNormalizing(() => {
    const caret = Selection.at(leaveVoid(controller, range.focus, 'after'));
    const { document } = controller.value;
    const at = getInsertAtPattern(controller, document, caret);
    const { start } = at.payload;
    const isAtEdge = at.position === 'before' || at.position === 'after';
    const insertAtBlock = isAtEdge
      ? findOpenPlace(controller, at.payload.insertAtBlock)
      : at.payload.insertAtBlock;
    const unwrapped = unwrapFragment(controller, fragment, document, start.key).nodes;
    if (!(insertAtBlock instanceof Element) || !unwrapped[0]) return;

    const isOpen =
      isAtEdge &&
      (insertAtBlock === document || insertAtBlock.nodes.length === 0) &&
      !isVoid(controller, insertAtBlock);
    const closest = isAtEdge ? insertAtBlock : getReceiver(controller, unwrapped[0], at);
    const receiver = isOpen ? closest : getReceiverWithRoom(controller, unwrapped, closest);
    const parent = isOpen ? insertAtBlock : document.assertParent(receiver.key);
    const nodes = unwrapped.flatMap((node) => fitInto(controller, parent, node, receiver));
    const [first, last] = [nodes[0], nodes.at(-1)];

    if (isOpen) {
      const index = at.position === 'before' ? 0 : parent.nodes.length;
      insertNodesAt(controller, nodes, document.assertPath(parent.key), index);
      if (last) moveToEndOfNode(controller, last);
    } else if (isAtEdge) {
      insertNodes(controller, nodes, receiver, at.position === 'before' ? 'before' : 'after');
    } else {
      const line = getLineOf(controller, nodes, at);
      if (line) insertIntoLine(controller, line, insertAtBlock, start);
      else if (first) {
        const block = receiver === closest ? getReceiver(controller, first, at) : receiver;
        insertBlocks(controller, nodes, block, start);
      }
    }
  });
}

/** What a fragment adds to the line of the caret, if it is no block of its own. */
function getLineOf(
  controller: EditorController,
  nodes: readonly Node[],
  { empty, payload: { insertAtBlock } }: InsertAtPattern,
): readonly Node[] | undefined {
  if (nodes.length > 1) return undefined;
  const pattern = getFragmentPattern(controller, Document.create({ nodes: [...nodes] }));
  if (pattern.type === 'single-inline') return [pattern.payload.inline];
  if (pattern.type !== 'single-block') return undefined;
  const { block } = pattern.payload;
  const isLine =
    block instanceof Element &&
    !block.nodes.some(Block.isBlock) &&
    !isSelectableBlock(block, controller);
  // Some words of a heading are no heading, unless they have the line to themselves.
  return isLine && (!empty || isSameType(controller, block, insertAtBlock))
    ? block.nodes
    : undefined;
}

/** The same fragment may be inserted twice. */
const withFreshKeys = (node: Node): Node =>
  node instanceof Element
    ? node.merge({ key: keyUtils.create(), nodes: node.nodes.map(withFreshKeys) })
    : node.regenerateKey();

/** A fragment that was made for this insertion, `isOwn`, keeps its keys. */
export function insertFragmentAtRange(
  controller: EditorController,
  range: Selection,
  fragment: Document,
  isOwn = false,
) {
  if (fragment.nodes.length === 0) return controller;
  return controller.withoutNormalizing(() => {
    const caret = deleteExpandedAtRange(controller, range);
    const fresh = isOwn ? fragment : fragment.set('nodes', fragment.nodes.map(withFreshKeys));
    // By name, so that plug-ins see the final keys.
    controller.command('insertFragmentWithRealKeyAtRange', caret, fresh);
  });
}

export function insertFragment(controller: EditorController, fragment: Document, isOwn = false) {
  return insertFragmentAtRange(controller, controller.value.selection, fragment, isOwn);
}
