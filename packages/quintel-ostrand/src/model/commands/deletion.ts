import type { EditorController } from '../EditorController.ts';
import { Block, Element, Inline } from '../Element.ts';
import { isSelectableBlock } from '../nodeEdges.ts';
import { type NodePath, Path } from '../Path.ts';
import { type AnyPoint, EdgePoint, TextPoint } from '../Point.ts';
import { type DistanceUnit, pointAtDistance } from '../pointNavigation.ts';
import { Selection } from '../Selection.ts';
import { Text } from '../Text.ts';
import { select } from './caret.ts';
import {
  insertEmptyBlock,
  mergeNodeByPath,
  moveNodeByPath,
  removeNodeByKey,
  removeNodeByPath,
} from './nodes.ts';
import { removeMarkByKey, removeTextByKey } from './text.ts';

/** Half a mention or picture can't be deleted: an end inside takes it whole. */
function leaveVoid(
  controller: EditorController,
  point: AnyPoint,
  edge: 'before' | 'after',
): AnyPoint {
  const node = controller.value.document.getClosestVoid(point.key, controller);
  return node ? new EdgePoint({ key: node.key, edge }) : point;
}

const isIn = (path: NodePath, outer: NodePath) =>
  Path.isEqual(outer, path) || Path.isAncestor(outer, path);

/** The keys of the outermost nodes that lie whole in the range. */
function getCoveredKeys(
  controller: EditorController,
  start: AnyPoint,
  end: AnyPoint,
): { key: string; holdsEnd: boolean }[] {
  const { document } = controller.value;
  const startPath = document.assertPath(start.key);
  const endPath = document.assertPath(end.key);
  const isBehindStart = (path: NodePath) =>
    start.isEdgePoint && isIn(path, startPath)
      ? start.edge === 'before'
      : Path.isAfter(path, startPath);
  const isBeforeEnd = (path: NodePath) =>
    end.isEdgePoint && isIn(path, endPath) ? end.edge === 'after' : Path.isBefore(path, endPath);
  const covered: { key: string; holdsEnd: boolean }[] = [];
  const collect = (element: Element, path: NodePath) => {
    const first = isIn(startPath, path) ? (startPath[path.length] ?? 0) : 0;
    const last = isIn(endPath, path) ? (endPath[path.length] ?? Infinity) : Infinity;
    for (const [index, node] of element.nodes.entries()) {
      if (index < first || index > last) continue;
      const childPath = [...path, index];
      if (isBehindStart(childPath) && isBeforeEnd(childPath)) {
        covered.push({
          key: node.key,
          holdsEnd: isIn(startPath, childPath) || isIn(endPath, childPath),
        });
      } else if (
        node instanceof Element &&
        (Path.isAncestor(childPath, startPath) ||
          Path.isAncestor(childPath, endPath) ||
          isIn(childPath, startPath) ||
          isIn(childPath, endPath)) &&
        !isExcluded(start, startPath, childPath, 'after') &&
        !isExcluded(end, endPath, childPath, 'before')
      ) {
        collect(node, childPath);
      }
    }
  };
  collect(document, []);
  return covered;
}

const isExcluded = (
  point: AnyPoint,
  pointPath: NodePath,
  path: NodePath,
  edge: 'before' | 'after',
) => point.isEdgePoint && point.edge === edge && isIn(path, pointPath);

/** Deletes the content of a range; the block in which it ends joins the one where it starts. */
export function deleteAtRange(controller: EditorController, range: Selection) {
  if (range.isCollapsed) return controller;
  const { document } = controller.value;
  const sorted = range.sort(document);
  const start = leaveVoid(controller, sorted.start, 'before');
  const end = leaveVoid(controller, sorted.end, 'after');
  const covered = getCoveredKeys(controller, start, end);
  const startBlock = start.isTextPoint ? document.getClosestBlock(start.key) : undefined;
  const endBlock = end.isTextPoint ? document.getClosestBlock(end.key) : undefined;
  controller.withoutNormalizing(() => {
    // The places of later nodes first: nothing that is still to be removed moves.
    for (const { key, holdsEnd } of covered.toReversed()) {
      if (holdsEnd) {
        removeNodeByKey(controller, key);
      } else {
        const { document: current } = controller.value;
        const path = current.assertPath(key);
        const node = current.assertNodeByPath(path);
        controller.applyOperation({ type: 'remove_node', path, node });
      }
    }
    removeCharacters(controller, start, end);
    if (startBlock && endBlock && startBlock !== endBlock) {
      joinBlocks(controller, startBlock.key, endBlock.key);
    }
  });
  return controller.withoutNormalizing(() => {
    const block = startBlock ?? endBlock;
    const current = block && controller.value.document.getNode(block.key);
    const isEmptyParagraph =
      current instanceof Block && current.text === '' && !hasInlines(current);
    cleanUp(controller, start.key, end.key, isEmptyParagraph);
  });
}

const hasInlines = (block: Block) => block.nodes.some(Inline.isInline);

function removeCharacters(controller: EditorController, start: AnyPoint, end: AnyPoint): void {
  const getText = ({ key }: AnyPoint) => {
    const node = controller.value.document.getNode(key);
    return node instanceof Text ? node.text : '';
  };
  if (start.isTextPoint && end.isTextPoint && start.key === end.key) {
    const text = getText(start).slice(start.offset, end.offset);
    removeTextByKey(controller, start.key, start.offset, text);
    return;
  }
  if (end.isTextPoint) removeTextByKey(controller, end.key, 0, getText(end).slice(0, end.offset));
  if (start.isTextPoint) {
    removeTextByKey(controller, start.key, start.offset, getText(start).slice(start.offset));
  }
}

function joinBlocks(controller: EditorController, startKey: string, endKey: string): void {
  const { document } = controller.value;
  const startPath = document.getPath(startKey);
  const endPath = document.getPath(endKey);
  if (!startPath || !endPath || Path.isAncestor(startPath, endPath)) return;
  // Containers that hold nothing but this block go with it.
  const container = document
    .getAncestors(endKey)
    .find(
      ({ key }, depth) =>
        depth > 0 &&
        !isIn(startPath, document.assertPath(key)) &&
        holdsOnly(document.assertElement(key), endKey),
    );
  const isNext = Path.isEqual(endPath, Path.increment(startPath));
  if (!isNext) {
    moveNodeByPath(controller, endPath, Path.parent(startPath), (startPath.at(-1) ?? 0) + 1);
  }
  mergeNodeByPath(controller, Path.increment(controller.value.document.assertPath(startKey)));
  if (container) removeNodeByKey(controller, container.key);
}

function holdsOnly(element: Element, key: string): boolean {
  const [only, ...others] = element.nodes;
  if (!only || others.length > 0) return false;
  return only.key === key || (only instanceof Element && holdsOnly(only, key));
}

/** An emptied text keeps its marks only where nothing else is left in the paragraph. */
function cleanUp(
  controller: EditorController,
  startKey: string,
  endKey: string,
  isEmptyParagraph: boolean,
): void {
  const { document } = controller.value;
  const start = document.getNode(startKey);
  const end = document.getNode(endKey);
  const removeMarks = (node: typeof start) => {
    if (isEmptyParagraph || !(node instanceof Text) || node.text !== '') return;
    for (const mark of node.getMarks()) removeMarkByKey(controller, node.key, 0, 1, mark);
  };
  if (!start || !end || startKey === endKey) {
    removeMarks(start ?? end);
    return;
  }
  if (document.getNextSibling(startKey) !== end) return;
  if (end instanceof Text && end.text === '') {
    removeNodeByPath(controller, document.assertPath(endKey));
  }
  removeMarks(start);
}

/** Deletes an expanded range and returns where that leaves a caret. */
export function deleteExpandedAtRange(controller: EditorController, range: Selection): Selection {
  const { start, end } = range.sort(controller.value.document);
  if (range.isExpanded) controller.command('deleteAtRange', range);
  const { document } = controller.value;
  if (document.hasNode(start.key)) return range.merge({ anchor: start, focus: start });
  if (document.hasNode(end.key)) {
    const point = end.isTextPoint ? new TextPoint({ key: end.key, offset: 0 }) : end;
    return range.merge({ anchor: point, focus: point });
  }
  return controller.value.selection.moveToFocus();
}

/** Deletes the selection; the next typed text looks like the first deleted character. */
export function del(controller: EditorController) {
  const { document, selection } = controller.value;
  const marks = selection.isExpanded ? document.getInsertMarksAtRange(selection) : null;
  controller.command('deleteAtRange', selection);
  const caret = controller.value.selection.moveToFocus();
  return select(controller, marks ? caret.set('marks', marks) : caret);
}

/** Deletes characters or words before a caret, behind it for a negative count. */
export function deleteBackwardAtRange(
  controller: EditorController,
  range: Selection,
  count = 1,
  unit: DistanceUnit = 'offset',
) {
  if (range.isExpanded) return controller.command('deleteAtRange', range);
  if (count === 0) return controller;
  const { document } = controller.value;
  const at = range.focus;
  const isForward = count < 0;
  const atNode = document.getNode(at.key);
  const isInFront = at.isEdgePoint && at.edge === (isForward ? 'before' : 'after');
  if (isInFront && atNode && isSelectableBlock(atNode, controller)) {
    return replaceByParagraph(controller, atNode.key);
  }
  const target = controller.query(pointAtDistance, at, -count, unit);
  const targetNode = document.getNode(target.key);
  const isAtBlock = target.isEdgePoint && target.edge === (isForward ? 'before' : 'after');
  if (at.isTextPoint && isAtBlock && targetNode) {
    return deleteUpToBlock(controller, at, target, targetNode.key);
  }
  return controller.command('deleteAtRange', range.merge({ anchor: at, focus: target }));
}

/** Between a caret and the picture or container beside its paragraph there is nothing to delete. */
function deleteUpToBlock(
  controller: EditorController,
  at: TextPoint,
  target: AnyPoint,
  key: string,
): EditorController {
  const { document } = controller.value;
  const own = document.getClosestBlock(at.key);
  if (own?.text === '' && !hasInlines(own)) {
    return controller.withoutNormalizing(() => {
      removeNodeByKey(controller, own.key);
      select(controller, Selection.at(target));
    });
  }
  if (controller.query('isVoid', document.getNode(key))) return removeNodeByKey(controller, key);
  return select(controller, Selection.at(target));
}

function replaceByParagraph(controller: EditorController, key: string) {
  return controller.withoutNormalizing(() => {
    insertEmptyBlock(controller, new EdgePoint({ key, edge: 'after' }));
    removeNodeByKey(controller, key);
  });
}

export function deleteForwardAtRange(
  controller: EditorController,
  range: Selection,
  count = 1,
  unit: DistanceUnit = 'offset',
) {
  return deleteBackwardAtRange(controller, range, -count, unit);
}

export type Boundary = number | ((block: Block, offset: number) => number);

/** Returns the command of a delete key. A boundary function counts characters of the block. */
export function createDeleteBoundry(dir: 'backward' | 'forward') {
  const isBackward = dir === 'backward';
  return function deleteBoundray(
    controller: EditorController,
    boundary: Boundary = 1,
    unit?: DistanceUnit,
  ) {
    const { document, selection } = controller.value;
    const { anchor } = selection;
    let count = typeof boundary === 'number' ? boundary : 1;
    if (anchor.isTextPoint) {
      const block = document.getClosestBlock(anchor.key);
      if (!block) return controller;
      if (typeof boundary === 'function') {
        const characters = boundary(block, block.getOffset(anchor.key) + anchor.offset);
        count = characters + countVoidPlaces(controller, anchor, characters, isBackward);
      }
    }
    const deleteAt = isBackward ? deleteBackwardAtRange : deleteForwardAtRange;
    return controller.command(deleteAt, selection, count, unit ?? 'offset');
  };
}

/** The caret places of the mentions that so many characters reach, which are no characters. */
function countVoidPlaces(
  controller: EditorController,
  anchor: TextPoint,
  characters: number,
  isBackward: boolean,
): number {
  const { document } = controller.value;
  const length = document.getNode(anchor.key)?.text.length ?? 0;
  let left = characters - (isBackward ? anchor.offset : length - anchor.offset);
  let places = 0;
  let { key } = anchor;
  while (left > 0) {
    const sibling = isBackward ? document.getPreviousSibling(key) : document.getNextSibling(key);
    if (!sibling) break;
    const isVoid = sibling instanceof Inline && controller.query('isVoid', sibling);
    if (isVoid) places += controller.query('shouldSkipPointIn', sibling) ? 1 : 2;
    left -= sibling.text.length;
    if (isVoid) places -= sibling.text.length;
    key = sibling.key;
  }
  return places;
}

export const deleteBackward = createDeleteBoundry('backward');
export const deleteForward = createDeleteBoundry('forward');

export function deleteCharBackward(controller: EditorController) {
  return deleteBackward(controller, 1, 'offset');
}

export function deleteCharForward(controller: EditorController) {
  return deleteForward(controller, 1, 'offset');
}

export function deleteWordBackward(controller: EditorController) {
  return deleteBackward(controller, 1, 'word');
}

export function deleteWordForward(controller: EditorController) {
  return deleteForward(controller, 1, 'word');
}
