import type { Document } from '../Document.ts';
import { Document as DocumentRecord } from '../Document.ts';
import type { EditorController } from '../EditorController.ts';
import { Block, Element, Inline, type Node } from '../Element.ts';
import { Path } from '../Path.ts';
import { EdgePoint, type TextPoint } from '../Point.ts';
import type { Selection } from '../Selection.ts';
import { Text } from '../Text.ts';
import { moveToEndOfNode, moveToStartOfNode, select } from './caret.ts';
import { del, deleteExpandedAtRange } from './deletion.ts';
import {
  insertEmptyBlock,
  insertNodeByPath,
  removeNodeByKey,
  splitDescendantsByKey,
  splitNodeByPath,
} from './nodes.ts';
import { insertTextByKey } from './text.ts';

// Typing, and inserting a cut-out piece of a document at a range.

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
  position: 'before' | 'after' | 'start-and-end' | 'start' | 'end' | 'middle';
  empty: boolean;
  payload: { insertAtBlock: Node; insertAtChild: Node; start: TextPoint };
}

export function isBlockEmpty(controller: EditorController, block: Node): boolean {
  const isVoid = (node: Node) => Boolean(controller.query('isVoid', node));
  if (isVoid(block) || controller.query('isEmpty', block) === false) return false;
  return block.text === '' && !(block instanceof Element && block.findDescendant(isVoid));
}

/** Whether the first block may become part of the second. */
export function isSameType(
  controller: EditorController,
  src: Node,
  dst: Node,
  supportNaked = true,
): boolean {
  if (supportNaked && isNaked(controller, src)) return true;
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
  const content = block.nodes.filter((node) => !(node instanceof Text) || node.text !== '');
  const [only, ...others] = content;
  return others.length === 0 && only instanceof Inline ? only : undefined;
}

export function getFragmentPattern(
  controller: EditorController,
  fragment: Document,
): FragmentPattern {
  const [start, ...others] = fragment.nodes;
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
  const isLikeInner = (node: Node) =>
    Block.isBlock(node) && isSameType(controller, node, inner, false);
  let around: Node | undefined = document.getFurthsest(startKey, isLikeInner);
  while (around && isLikeInner(around) && inner.nodes.every(Block.isBlock)) {
    const [only, ...rest] = inner.nodes;
    if (!Block.isBlock(only) || rest.length > 0) {
      return DocumentRecord.create({ nodes: [...inner.nodes] });
    }
    inner = only;
    around = around instanceof Element ? around.nodes[0] : undefined;
  }
  return DocumentRecord.create({ nodes: [inner] });
}

/** Puts the children of one block in front of or behind those of another. */
export function mergeBlockToAnother(
  controller: EditorController,
  src: Element,
  dst: Element,
  to: 'start' | 'end',
) {
  const path = controller.value.document.assertPath(dst.key);
  const [firstChild] = dst.nodes;
  const from = to === 'start' ? 0 : dst.nodes.length;
  controller.withoutNormalizing(() => {
    for (const [index, node] of src.nodes.entries()) {
      insertNodeByPath(controller, path, from + index, node);
    }
  });
  if (to === 'start') return firstChild ? moveToStartOfNode(controller, firstChild) : controller;
  const last = src.nodes.at(-1);
  return last ? moveToEndOfNode(controller, last) : controller;
}

export function insertNodes(
  controller: EditorController,
  nodes: readonly Node[],
  start: Node,
  dir: 'before' | 'after',
) {
  const path = controller.value.document.assertPath(start.key);
  const from = (path.at(-1) ?? 0) + (dir === 'before' ? 0 : 1);
  return controller.withoutNormalizing(() => {
    for (const [index, node] of nodes.entries()) {
      insertNodeByPath(controller, Path.parent(path), from + index, node);
    }
    const last = nodes.at(-1);
    if (last) moveToEndOfNode(controller, last);
  });
}

/** Splits the block at the caret and puts the fragment between the halves, joined where it fits. */
export function insertMultipleBlocks(
  controller: EditorController,
  {
    payload: { blocks, start: first, end: last },
  }: Extract<FragmentPattern, { type: 'multiple-block' }>,
  { payload: { insertAtBlock, start } }: InsertAtPattern,
) {
  return controller.withoutNormalizing(() => {
    splitDescendantsByKey(controller, insertAtBlock.key, start.key, start.offset);
    const { document } = controller.value;
    const left = document.assertElement(insertAtBlock.key);
    const right = document.getNextSibling(left.key);
    const parentPath = Path.parent(document.assertPath(left.key));
    const index = (document.assertPath(left.key).at(-1) ?? 0) + 1;
    const between = [...blocks];
    if (first instanceof Element && isSameType(controller, first, insertAtBlock)) {
      between.shift();
      mergeBlockToAnother(controller, first, left, 'end');
    }
    const joinsRight =
      right instanceof Element && last instanceof Element && isSameType(controller, last, right);
    if (joinsRight) {
      between.pop();
      mergeBlockToAnother(controller, last, right, 'start');
    }
    for (const [place, block] of between.entries()) {
      insertNodeByPath(controller, parentPath, index + place, block);
    }
    moveToEndOfNode(controller, last instanceof Element ? last.getLastNode() : last);
    // A fragment that joined neither half leaves no empty paragraph of its own making.
    for (const half of [left, right]) {
      const current = half && controller.value.document.getNode(half.key);
      if (current && between.length > 0 && isBlockEmpty(controller, current)) {
        removeNodeByKey(controller, current.key);
      }
    }
  });
}

/** Puts nodes into the line of the caret. */
function insertIntoLine(
  controller: EditorController,
  nodes: readonly Node[],
  { payload: { start } }: InsertAtPattern,
) {
  const { document } = controller.value;
  const path = document.assertPath(start.key);
  const { length } = document.assertTextByPath(path).text;
  return controller.withoutNormalizing(() => {
    if (start.offset > 0 && start.offset < length) splitNodeByPath(controller, path, start.offset);
    const index = (path.at(-1) ?? 0) + (start.offset === 0 && length > 0 ? 0 : 1);
    for (const [place, node] of nodes.entries()) {
      insertNodeByPath(controller, Path.parent(path), index + place, node);
    }
    const last = nodes.at(-1);
    if (last) moveToEndOfNode(controller, last);
  });
}

/** Inserts a fragment at a caret; its nodes keep their keys. */
export function insertFragmentWithRealKeyAtRange(
  controller: EditorController,
  range: Selection,
  fragment: Document,
): EditorController {
  const { document } = controller.value;
  const at = getInsertAtPattern(controller, document, range);
  const { insertAtBlock, start } = at.payload;
  const unwrapped = unwrapFragment(controller, fragment, document, start.key);
  const pattern = getFragmentPattern(controller, unwrapped);
  if (pattern.type === 'invalid') return controller;
  if (at.position === 'before' || at.position === 'after') {
    return insertNodes(controller, unwrapped.nodes, insertAtBlock, at.position);
  }
  if (pattern.type === 'single-inline') {
    return insertIntoLine(controller, [pattern.payload.inline], at);
  }
  if (pattern.type === 'multiple-block') return insertMultipleBlocks(controller, pattern, at);
  const { block } = pattern.payload;
  if (block instanceof Element && isSameType(controller, block, insertAtBlock)) {
    return insertIntoLine(controller, block.nodes, at);
  }
  return controller.withoutNormalizing(() => {
    if (at.empty) {
      insertNodes(controller, [block], insertAtBlock, 'after');
      removeNodeByKey(controller, insertAtBlock.key);
    } else if (at.position === 'start') {
      insertNodes(controller, [block], insertAtBlock, 'before');
    } else {
      if (at.position === 'middle') {
        splitDescendantsByKey(controller, insertAtBlock.key, start.key, start.offset);
      }
      insertNodes(controller, [block], insertAtBlock, 'after');
    }
  });
}

export function insertFragmentAtRange(
  controller: EditorController,
  range: Selection,
  fragment: Document,
) {
  if (fragment.nodes.length === 0) return controller;
  return controller.withoutNormalizing(() => {
    const caret = deleteExpandedAtRange(controller, range);
    // The same fragment may be inserted twice. By name, so that plug-ins see the final keys.
    const fresh = fragment.mapDescendants((node) => node.regenerateKey());
    controller.command('insertFragmentWithRealKeyAtRange', caret, fresh);
  });
}

export function insertFragment(controller: EditorController, fragment: Document) {
  return insertFragmentAtRange(controller, controller.value.selection, fragment);
}

/** A place in a line: a caret beside a picture gets a paragraph of its own. */
function makeLine(controller: EditorController): TextPoint | undefined {
  if (controller.value.selection.isExpanded) del(controller);
  const { anchor } = controller.value.selection;
  if (anchor instanceof EdgePoint) insertEmptyBlock(controller, anchor);
  const { anchor: point } = controller.value.selection;
  return point.isTextPoint && !controller.value.document.hasVoidParent(point.key, controller)
    ? point
    : undefined;
}

/** Types a text over the selection. */
export function insertText(controller: EditorController, text: string) {
  return controller.withoutNormalizing(() => {
    const point = makeLine(controller);
    if (!point) return;
    const { document, selection } = controller.value;
    const marks = selection.marks ?? document.getMarksAtPosition(point.key, point.offset);
    insertTextByKey(controller, point.key, point.offset, text, marks);
    if (selection.marks) select(controller, controller.value.selection.set('marks', null));
  });
}

export function splitBlock(controller: EditorController) {
  return controller.withoutNormalizing(() => {
    const { anchor, isCollapsed } = controller.value.selection;
    if (isCollapsed && anchor instanceof EdgePoint) {
      insertEmptyBlock(controller, anchor);
      return;
    }
    const point = makeLine(controller);
    const block = point && controller.value.document.getClosestBlock(point.key);
    if (block) splitDescendantsByKey(controller, block.key, point.key, point.offset);
  });
}
