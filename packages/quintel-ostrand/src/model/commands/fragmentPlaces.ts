import type { EditorController } from '../EditorController.ts';
import { Block, Element, type Node } from '../Element.ts';
import { type InsertAtPattern, isSameType } from './fragmentPatterns.ts';

// Where the blocks of a fragment may go, and what they become there.

export const isVoid = (controller: EditorController, node: Node) =>
  Boolean(controller.query('isVoid', node));

const holdsBlocks = (node: Node) => node instanceof Element && node.nodes.some(Block.isBlock);

/** Whether the content of one block may go on in another: lines in a line, items in a list. */
export function canJoin(controller: EditorController, src: Node, dst: Node): boolean {
  if (isVoid(controller, src) || isVoid(controller, dst)) return false;
  const isContainer = holdsBlocks(dst);
  return holdsBlocks(src) === isContainer && isSameType(controller, src, dst, !isContainer);
}

/** What takes blocks at a caret: the line, or the list item around it for other items. */
export function getReceiver(
  controller: EditorController,
  first: Node,
  { payload: { insertAtBlock, start } }: InsertAtPattern,
): Node {
  const { document } = controller.value;
  const isAlike = (node: Element) => node.isBlock && isSameType(controller, first, node, false);
  return document.getClosest(start.key, isAlike) ?? insertAtBlock;
}

/** Beside a row or an item no text may stand: the place beside its table or list is next. */
export function findOpenPlace(controller: EditorController, block: Node): Node {
  const parent = controller.value.document.getParent(block.key);
  if (!parent || parent === controller.value.document) return block;
  const isOpen = controller.query('isValidChild', parent, Block.createDefaultBlock()) !== false;
  return isOpen ? block : findOpenPlace(controller, parent);
}

/** Pictures that may not stand in a list of lines go beside or between its parts. */
export function getReceiverWithRoom(
  controller: EditorController,
  nodes: readonly Node[],
  receiver: Node,
): Node {
  const { document } = controller.value;
  const parent = document.getParent(receiver.key);
  if (!parent || parent === document) return receiver;
  const isBarred = (node: Node): boolean =>
    isVoid(controller, node)
      ? controller.query('isValidChild', parent, node) === false
      : holdsBlocks(node) && (node as Element).nodes.some(isBarred);
  return nodes.some(isBarred) ? getReceiverWithRoom(controller, nodes, parent) : receiver;
}

/**
 * Blocks that come to where they may not stand, such as list items among paragraphs, go on as lines
 * that may, before a repair removes them.
 */
export function fitInto(
  controller: EditorController,
  parent: Element,
  node: Node,
  receiver: Node,
): readonly Node[] {
  const isValid = (child: Node) => controller.query('isValidChild', parent, child) !== false;
  if (isValid(node) || !Block.isBlock(node) || isVoid(controller, node)) return [node];
  if (holdsBlocks(node)) {
    return node.nodes.flatMap((child) => fitInto(controller, parent, child, receiver));
  }
  const paragraph = Block.create({ nodes: node.nodes });
  const isLine = receiver instanceof Block && !holdsBlocks(receiver);
  return [isValid(paragraph) || !isLine ? paragraph : paragraph.set('type', receiver.type)];
}
