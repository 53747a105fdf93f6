import * as domHelper from '../dom/domHelper.ts';
import type { EditorRange } from '../types.ts';

/** Whether content never leaves the node when a line is split. */
export function isTopParent(node: Node): boolean {
  return domHelper.isBody(node) || domHelper.isTagNode(node, 'td');
}

/** The children before the first block, and all from there on. */
export function splitNodesLiMode(container: Node): [inline: ChildNode[], rest: ChildNode[]] {
  const children = [...container.childNodes];
  const firstBlock = children.findIndex(domHelper.isBlockElm);
  return firstBlock < 0
    ? [children, []]
    : [children.slice(0, firstBlock), children.slice(firstBlock)];
}

/** Moves what follows the caret into a new block behind this one, and returns that. */
export function splitBlock(range: EditorRange, block: HTMLElement): HTMLElement {
  const rest = range.cloneRange().setEndAfter(block).extractContents().firstElementChild;
  const secondHalf = (rest ?? block.cloneNode()) as HTMLElement;
  secondHalf.removeAttribute('id');
  block.after(secondHalf);
  return secondHalf;
}
