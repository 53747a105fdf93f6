/*
 * Sorts an insertion into cases before anything is changed. `getFragmentPattern` tells what a
 * fragment consists of, `getInsertAtPattern` where in its block the range lies, and
 * `unwrapFragment` strips the wrappers a fragment shares with its surroundings. They only read,
 * and plugins can steer them through queries such as `isVoid`, `blockType` and `isNakedBlock`.
 */
import { Document } from '../Document.ts';
import type { EditorController } from '../EditorController.ts';
import { Block, Element, Inline, type Node } from '../Element.ts';
import type { TextPoint } from '../Point.ts';
import type { Selection } from '../Selection.ts';
import { Text } from '../Text.ts';

// What a fragment consists of, and where it is to go.

export type FragmentPattern =
  | { type: 'invalid' }
  | { type: 'single-inline'; payload: { inline: Inline } }
  | { type: 'single-block'; blockType: string; payload: { block: Node } }
  | {
      type: 'multiple-block';
      startType: string;
      endType: string;
      payload: { blocks: Node[]; start: Node; end: Node };
    };

export interface InsertAtPattern {
  /**
   * `before` and `after` are the edges of a node such as a picture; the others are places within a
   * line of text.
   */
  position: 'before' | 'after' | 'start-and-end' | 'start' | 'end' | 'middle';
  empty: boolean;
  payload: { insertAtBlock: Node; insertAtChild: Node; start: TextPoint };
}

export function isBlockEmpty(controller: EditorController, block: Node): boolean {
  const isVoid = (node: Node) => Boolean(controller.query('isVoid', node));
  // A plugin can only veto here: `false` means not empty, and with any other answer the content
  // decides.
  if (isVoid(block) || controller.query('isEmpty', block) === false) return false;
  // A mention without text still counts as content, hence the search for voids.
  return block.text === '' && !(block instanceof Element && block.findDescendant(isVoid));
}

/** Whether the first block may become part of the second. */
export function isSameType(
  controller: EditorController,
  src: Node,
  dst: Node,
  supportNaked = true,
): boolean {
  // A plain paragraph has no type worth keeping, so it may become part of any block.
  if (supportNaked && isNaked(controller, src)) return true;
  // If only one of the two has a custom type, they differ; element types are compared only when
  // neither has one.
  const [custom, other] = [controller.query('blockType', src), controller.query('blockType', dst)];
  if (custom || other) return custom === other;
  return getBlockType(controller, src) === getBlockType(controller, dst);
}

function isNaked(controller: EditorController, node: Node): boolean {
  const answer = controller.query('isNakedBlock', node);
  if (typeof answer === 'boolean') return answer;
  return node instanceof Block && node.type === Block.DEFAULT_TYPE;
}

function getBlockType(controller: EditorController, node: Node): string {
  return String(controller.query('blockType', node) || (node instanceof Element ? node.type : ''));
}

/** The only inline of a block that has no other content. */
function getSingleInline(block: Node): Inline | undefined {
  if (!(block instanceof Block)) return undefined;
  // Empty texts beside an inline do not count, so a paragraph with just a mention still yields
  // that mention.
  const content = block.nodes.filter((node) => !(node instanceof Text) || node.text !== '');
  const [only, ...others] = content;
  return others.length === 0 && only instanceof Inline ? only : undefined;
}

export function getFragmentPattern(
  controller: EditorController,
  fragment: Document,
): FragmentPattern {
  const [start, ...others] = fragment.nodes;
  // Undefined for a single block, which is how the two cases below are told apart.
  const end = others.at(-1);
  if (!start) return { type: 'invalid' };
  if (end) {
    return {
      type: 'multiple-block',
      startType: getBlockType(controller, start),
      endType: getBlockType(controller, end),
      payload: { blocks: [...fragment.nodes], start, end },
    };
  }
  const inline = getSingleInline(start);
  if (inline) return { type: 'single-inline', payload: { inline } };
  const blockType = getBlockType(controller, start);
  return { type: 'single-block', blockType, payload: { block: start } };
}

export function getInsertAtPattern(
  controller: EditorController,
  document: Document,
  range: Selection,
): InsertAtPattern {
  const { start, end } = range.convertToTextPoints(document);
  const { anchor } = range;
  // At the edge of a node there is no line to split, so the edge itself is the position and the
  // block stands for the child too.
  if (range.isCollapsedAtEdge && anchor.isEdgePoint) {
    const node = document.assertNode(anchor.key);
    const block = Block.isBlock(node) ? node : (document.getClosestBlock(anchor.key) ?? node);
    return {
      position: anchor.edge,
      empty: false,
      payload: { insertAtBlock: block, insertAtChild: block, start },
    };
  }
  const text = document.assertNode(start.key);
  const insertAtBlock = document.getClosestBlock(start.key) ?? text;
  const insertAtChild =
    (insertAtBlock instanceof Element && insertAtBlock.getFurthestAncestor(start.key)) || text;
  const isAtStart = start.isAtStartOfNode(insertAtBlock);
  const isAtEnd = end.isAtEndOfNode(insertAtBlock);
  // Only a caret in an empty line gives `start-and-end`. A selection over a whole line "word"
  // touches both ends as well, but counts as `start`.
  const isCaret = start.key === end.key && start.offset === end.offset;
  return {
    position:
      isAtStart && isAtEnd && isCaret
        ? 'start-and-end'
        : isAtStart
          ? 'start'
          : isAtEnd
            ? 'end'
            : 'middle',
    empty: isBlockEmpty(controller, insertAtBlock),
    payload: { insertAtBlock, insertAtChild, start },
  };
}

/** A list that is pasted into a list of the same kind adds its items, not a list in the list. */
export function unwrapFragment(
  controller: EditorController,
  fragment: Document,
  document: Document,
  startKey: string,
): Document {
  const [first, ...others] = fragment.nodes;
  if (!Block.isBlock(first) || others.length > 0) return fragment;
  if (controller.query('enableNestedFragmentInsertion', first)) return fragment;
  let inner: Block = first;
  // Reads `inner` when called, so the test follows the loop inwards. Passing `false` keeps a plain
  // paragraph from matching every block.
  const isLikeInner = (node: Node) =>
    Block.isBlock(node) && isSameType(controller, node, inner, false);
  let around: Node | undefined = document.getFurthsest(startKey, isLikeInner);
  // Goes inwards in both trees while they match. A quote with a list of two items, pasted into
  // such a list in a quote, passes the quote, reaches the list and returns its two items.
  while (around && isLikeInner(around) && inner.nodes.every(Block.isBlock)) {
    const [only, ...rest] = inner.nodes;
    if (!Block.isBlock(only) || rest.length > 0) {
      return Document.create({ nodes: [...inner.nodes] });
    }
    inner = only;
    around = around instanceof Element ? around.nodes[0] : undefined;
  }
  // With no match at all, `inner` is still the first block and the content stays as it was.
  return Document.create({ nodes: [inner] });
}
