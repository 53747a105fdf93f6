import type { EditorController } from '../EditorController.ts';
import { Block, Element, Inline, type Node } from '../Element.ts';
import { type NodePath, Path } from '../Path.ts';
import { type AnyPoint, TextPoint } from '../Point.ts';
import { type DistanceUnit, pointAtDistance } from '../pointNavigation.ts';
import { Selection } from '../Selection.ts';
import { pointAtStartOfNode } from '../selectionTests.ts';
import { Text } from '../Text.ts';
import { select } from './caret.ts';
import { leaveVoid, tidyLine } from './lines.ts';
import { insertNodeByPath, mergeNodeByPath, moveNodeByKey, removeNodeByKey } from './nodes.ts';
import { removeMarkByKey, removeTextByKey } from './text.ts';

/**
 * Deletes the content of a range. The line in which it ends joins the one where it starts, and whole
 * blocks leave an empty paragraph.
 */
export function deleteAtRange(controller: EditorController, range: Selection) {
  const { document, selection } = controller.value;
  const { isCollapsed, anchor } = range;
  // A caret inside a picture or mention selects it.
  const isVoidSelected = anchor.isTextPoint && document.hasVoidParent(anchor.key, controller);
  if (isCollapsed && !isVoidSelected) return controller;
  const holdsCaret = [selection.anchor, selection.focus].every((point) =>
    range.isPointInSelection(point, document),
  );
  return controller.withoutNormalizing(() => {
    // Undoing the deletion brings this selection back.
    if (holdsCaret) select(controller, selection, true);
    const sorted = range.sort(document);
    const start = leaveVoid(controller, sorted.start, 'before');
    const end = leaveVoid(controller, sorted.end, 'after');
    const place = deleteBetween(controller, start, end);
    if (holdsCaret && place) select(controller, Selection.at(place));
    for (const { key } of [start, end]) {
      const line = controller.value.document.getClosestBlock(key);
      if (line) tidyLine(controller, line.key);
    }
    clearMarksOfEmptied(controller, [start.key, end.key]);
  });
}

/** Returns where that leaves a caret. */
function deleteBetween(
  controller: EditorController,
  start: AnyPoint,
  end: AnyPoint,
): AnyPoint | undefined {
  const { document } = controller.value;
  const startPath = document.assertPath(start.key);
  const endPath = document.assertPath(end.key);
  const isStartIncluded = start.isEdgePoint && start.edge === 'before';
  const isEndIncluded = end.isEdgePoint && end.edge === 'after';
  const paths = getPathsBetween(
    document,
    isStartIncluded ? startPath : Path.increment(startPath),
    isEndIncluded ? Path.increment(endPath) : endPath,
  );
  const ancestors = [...document.getAncestors(start.key), ...document.getAncestors(end.key)];

  removeCharacters(controller, start, end);
  // The last first, so that the places of the others stay.
  for (const path of paths.toReversed()) removeContent(controller, path);
  let place: AnyPoint | undefined;
  if (start.isTextPoint) {
    place = start;
    if (end.isTextPoint) joinLines(controller, start.key, end.key);
  } else if (end.isTextPoint) {
    place = new TextPoint({ key: end.key, offset: 0 });
  } else if (paths[0]) {
    place = fillGap(controller, paths[0], document.assertNodeByPath(paths[0]));
  }
  for (const { key } of ancestors.reverse()) removeIfEmpty(controller, key);
  return place;
}

/**
 * The paths of the outermost nodes between two places: `from` leads to the first node behind the
 * start, `to` to the first one behind the end.
 */
function getPathsBetween(
  element: Element,
  [first = 0, ...fromBelow]: NodePath,
  [last = element.children.length, ...toBelow]: NodePath,
  path: NodePath = [],
): NodePath[] {
  const paths: NodePath[] = [];
  for (let index = first; index <= last; index += 1) {
    const node = element.getChild(index);
    const from = index === first ? fromBelow : [];
    const to = index === last ? toBelow : [];
    if (!node || (index === last && to.length === 0)) break;
    if (from.length === 0 && to.length === 0) {
      paths.push([...path, index]);
    } else if (node instanceof Element) {
      for (const each of getPathsBetween(node, from, to, [...path, index])) paths.push(each);
    }
  }
  return paths;
}

/** Rows and cells stay, without their content, as long as their table does. */
const isTablePart = (controller: EditorController, node: Node) =>
  Boolean(controller.query('isTablePart', node));

const getCell = (controller: EditorController, key: string) =>
  controller.value.document.getClosest(key, (node) => isTablePart(controller, node));

function removeContent(controller: EditorController, path: NodePath): void {
  const node = controller.value.document.assertNodeByPath(path);
  if (!(node instanceof Element) || !isTablePart(controller, node)) {
    controller.applyOperation({ type: 'remove_node', path, node });
    return;
  }
  for (let index = node.children.length - 1; index >= 0; index -= 1) {
    removeContent(controller, [...path, index]);
  }
  removeIfEmpty(controller, node.key);
}

/** A list without items goes; a cell or document without paragraphs gets one for the caret. */
function removeIfEmpty(controller: EditorController, key: string): void {
  const { document } = controller.value;
  const element = document.getNode(key);
  if (!(element instanceof Element) || element.children.length > 0) return;
  if (element === document || isTablePart(controller, element)) {
    insertNodeByPath(controller, document.assertPath(key), 0, Block.createDefaultBlock());
  } else {
    removeNodeByKey(controller, key);
  }
}

/** Puts an empty paragraph where whole blocks were removed. */
function fillGap(controller: EditorController, path: NodePath, removed: Node): AnyPoint {
  if (!controller.value.document.hasNode(removed.key)) {
    insertNodeByPath(controller, Path.parent(path), path.at(-1) ?? 0, Block.createDefaultBlock());
  }
  return pointAtStartOfNode(controller, controller.value.document.assertNodeByPath(path));
}

function removeCharacters(controller: EditorController, start: AnyPoint, end: AnyPoint): void {
  const { document } = controller.value;
  const remove = (key: string, from: number, to?: number) => {
    const text = document.assertNode(key).text.slice(from, to);
    removeTextByKey(controller, key, from, text);
  };
  const isOneText = start.key === end.key;
  if (end.isTextPoint && !isOneText) remove(end.key, 0, end.offset);
  if (start.isTextPoint) {
    remove(start.key, start.offset, end.isTextPoint && isOneText ? end.offset : undefined);
  }
}

/** Joins the line of the end onto that of the start, as far as no cell of a table lies between. */
function joinLines(controller: EditorController, startKey: string, endKey: string): void {
  const { document } = controller.value;
  const [start, end] = [document.getClosestBlock(startKey), document.getClosestBlock(endKey)];
  if (!start || !end || start.hasNode(end.key) || end.hasNode(start.key)) return;
  if (getCell(controller, startKey) !== getCell(controller, endKey)) return;
  const startParent = document.assertParent(start.key);
  const endParent = document.assertParent(end.key);
  const next = Path.increment(document.assertPath(start.key));
  if (startParent !== endParent) {
    // What follows the line in its list item stays behind it, such as a nested list.
    const isAlike = startParent.type === endParent.type;
    const [line, ...others] = endParent.nodes.slice(endParent.nodes.indexOf(end));
    for (const [place, node] of [line, ...(isAlike ? others : [])].entries()) {
      if (node) moveNodeByKey(controller, node.key, startParent.key, (next.at(-1) ?? 0) + place);
    }
  }
  mergeNodeByPath(controller, next);
}

/** An emptied text keeps its marks only in a paragraph that has nothing else. */
function clearMarksOfEmptied(controller: EditorController, keys: readonly string[]): void {
  const { document } = controller.value;
  const [text, other] = new Set(keys.map((key) => document.getNode(key)).filter(Boolean));
  if (!(text instanceof Text) || text.text !== '' || other) return;
  const line = document.getClosestBlock(text.key);
  if (!line || isEmptyLine(line)) return;
  for (const mark of text.getMarks()) removeMarkByKey(controller, text.key, 0, 1, mark);
}

const isEmptyLine = (line: Block) => line.text === '' && !line.nodes.some(Inline.isInline);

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
  const { focus } = range;
  if (focus.isEdgePoint && focus.edge === (count < 0 ? 'before' : 'after')) {
    const whole = range.moveAnchorTo(focus.key, 'before').moveFocusTo(focus.key, 'after');
    return controller.command('deleteAtRange', whole);
  }
  const target = controller.query(pointAtDistance, focus, -count, unit);
  if (getCell(controller, focus.key) !== getCell(controller, target.key)) return controller;
  const isBesideBlock = focus.isEdgePoint || target.isEdgePoint;
  if (isBesideBlock && Math.abs(count) === 1) return stepBesideBlock(controller, focus, target);
  return controller.command('deleteAtRange', range.set('focus', target));
}

/** Between a line and the picture beside it there is nothing to delete, except an empty line. */
function stepBesideBlock(controller: EditorController, from: AnyPoint, to: AnyPoint) {
  const { document } = controller.value;
  const text = [from, to].find((point) => point.isTextPoint);
  const line = text && document.getClosestBlock(text.key);
  const isRemoved =
    line && isEmptyLine(line) && document.assertParent(line.key).children.length > 1;
  return controller.withoutNormalizing(() => {
    select(controller, Selection.at(isRemoved && from.isEdgePoint ? from : to));
    if (isRemoved) removeNodeByKey(controller, line.key);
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
