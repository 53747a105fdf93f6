/*
 * Caret movement is built from layers of generators. A walk visits nodes from a point in document
 * order, or against it when `reverse` is set, and labels each visit with the kind of node and how
 * the starting point lies to it. The caret places are drawn from these labels, and
 * `pointAtDistance` counts them, so a short move doesn't go through the rest of the document. The
 * document must stay the same during a walk, as nodes and paths are looked up again between steps.
 */
import type { EditorController } from './EditorController.ts';
import { Block, Element, Inline, type Node } from './Element.ts';
import { asks, pointAtNodeEdge } from './nodeEdges.ts';
import type { NodePath } from './Path.ts';
import { type AnyPoint, EdgePoint, Point, TextPoint } from './Point.ts';
import { Text } from './Text.ts';
import { getMoveWordOffset, nextBreak, previousBreak } from './textUtils.ts';

export type DistanceUnit = 'offset' | 'word';

export interface NodePattern {
  type: 'EdgeSelectableNonVoidBlock' | 'VoidBlock' | 'VoidInline' | 'LeafText' | 'Others';
  /** A walk doesn't go into its children. */
  stopIterate: boolean;
  payload: { node: Node };
}

export interface RelationPattern {
  type: 'InText' | 'AtNode' | 'Front' | 'End' | 'Irrelative';
  payload: { point: AnyPoint; node: Node };
}

interface Visit {
  pattern: NodePattern;
  relation: RelationPattern;
  /** The walk comes back to a container, behind its last child. */
  isBackTracking: boolean;
}

export function getNodePattern(node: Node, controller: EditorController): NodePattern {
  const isVoid = !(node instanceof Text) && asks(controller, 'isVoid', node);
  const payload = { node };
  // Tested before edge selection, so a void block that is also edge-selectable counts as
  // `VoidBlock` and its children are not entered.
  if (node instanceof Block && isVoid) return { type: 'VoidBlock', stopIterate: true, payload };
  if (node instanceof Block && asks(controller, 'isEdgeSelectable', node)) {
    return { type: 'EdgeSelectableNonVoidBlock', stopIterate: false, payload };
  }
  if (node instanceof Inline && isVoid) return { type: 'VoidInline', stopIterate: true, payload };
  // A text in a void falls through to `Others`, so its characters give no caret places.
  if (node instanceof Text && !controller.value.document.hasVoidParent(node.key, controller)) {
    return { type: 'LeafText', stopIterate: true, payload };
  }
  return { type: 'Others', stopIterate: node instanceof Text || isVoid, payload };
}

/** How the start of a walk lies to a node. */
export function getRelationPattern(
  node: Node,
  point: AnyPoint,
  reverse: boolean,
  controller: EditorController,
): RelationPattern {
  const payload = { point, node };
  if (point.isTextPoint) {
    if (point.key === node.key) return { type: 'InText', payload };
    const holdsPoint = node instanceof Element && node.hasNode(point.key);
    // A text point within a void stands for the void as a whole.
    const isAtNode = holdsPoint && asks(controller, 'isVoid', node);
    return { type: isAtNode ? 'AtNode' : 'Irrelative', payload };
  }
  if (point.key !== node.key) return { type: 'Irrelative', payload };
  // `Front` is the edge a walk meets first, with the node still ahead: `before` going forwards,
  // `after` going backwards. At `End` the node lies behind.
  const isFront = point.edge === (reverse ? 'after' : 'before');
  return { type: isFront ? 'Front' : 'End', payload };
}

/** The next node of a walk; a container comes once more after its last child. */
export function findNextNodeByPath(
  current: NodePath,
  reverse: boolean,
  controller: EditorController,
): { next: Node | undefined; isBackTracking: boolean } {
  const { document } = controller.value;
  const getSibling = (path: NodePath) =>
    reverse ? document.getPreviousSiblingByPath(path) : document.getNextSiblingByPath(path);
  const sibling = getSibling(current);
  if (sibling) return { next: sibling, isBackTracking: false };
  // Climbs until an ancestor has an edge to stop at or a further sibling. From `[1, 2, 0]` it
  // tries `[1, 2]`, then `[1]`; the document's own empty path ends the loop.
  for (let path = current.slice(0, -1); path.length > 0; path = path.slice(0, -1)) {
    const ancestor = document.assertNodeByPath(path);
    const hasEdge =
      asks(controller, 'isEdgeSelectable', ancestor) ||
      (ancestor instanceof Block && asks(controller, 'isVoid', ancestor));
    // Comes before the ancestor's sibling, or the walk would leave the container without a stop at
    // its far edge.
    if (hasEdge) return { next: ancestor, isBackTracking: true };
    const next = getSibling(path);
    if (next) return { next, isBackTracking: false };
  }
  return { next: undefined, isBackTracking: false };
}

function* iterateNode(
  node: Node,
  at: AnyPoint,
  reverse: boolean,
  controller: EditorController,
  isBackTracking: boolean,
): Generator<Visit> {
  const pattern = getNodePattern(node, controller);
  const relation = getRelationPattern(node, at, reverse, controller);
  yield { pattern, relation, isBackTracking };
  // At the `End` edge, or when the walk comes back to a container, the children lie behind and
  // must not be visited.
  const goesInside =
    !isBackTracking && !pattern.stopIterate && relation.type !== 'End' && node instanceof Element;
  if (!goesInside) return;
  const children = reverse ? node.nodes.toReversed() : node.nodes;
  for (const child of children) yield* iterateNode(child, at, reverse, controller, false);
  if (pattern.type === 'EdgeSelectableNonVoidBlock') {
    yield { pattern, relation, isBackTracking: true };
  }
}

/** Visits the nodes from a point on, one at a time. */
export function* iterateNodesFromPoint(
  controller: EditorController,
  at: AnyPoint,
  reverse: boolean,
): Generator<Visit> {
  const { document } = controller.value;
  // A key that the document doesn't hold gives no path, and the walk is empty.
  let path = document.getPath(at.key);
  let node = document.getNode(at.key);
  let isBackTracking = false;
  while (path && node) {
    yield* iterateNode(node, at, reverse, controller, isBackTracking);
    if (path.length === 0) return;
    const found = findNextNodeByPath(path, reverse, controller);
    node = found.next;
    path = node ? document.getPath(node.key) : null;
    isBackTracking = found.isBackTracking;
  }
}

/** The caret places from a point on, without the point itself. */
export function* iteratePositionsFromPoint(
  controller: EditorController,
  at: AnyPoint,
  unit: DistanceUnit,
  reverse: boolean,
): Generator<AnyPoint> {
  const { document } = controller.value;
  const [front, far] = reverse ? (['after', 'before'] as const) : (['before', 'after'] as const);
  // The end of a text and the start of the next one in the same line are one place, except beside
  // a void inline.
  let line = at.isTextPoint ? document.getClosestBlock(at.key) : undefined;
  let isBehindVoid = at.isTextPoint && document.hasVoidParent(at.key, controller);
  for (const { pattern, relation, isBackTracking } of iterateNodesFromPoint(
    controller,
    at,
    reverse,
  )) {
    const { node } = pattern.payload;
    if (pattern.type === 'LeafText' && node instanceof Text) {
      const block = document.getClosestBlock(node.key);
      const isStart = relation.type === 'InText';
      const { text, key } = node;
      const from = isStart && at.isTextPoint ? at.offset : reverse ? text.length : 0;
      // With texts `ab` and `cd` in one line, a walk forwards from offset 1 gives 2 in the first,
      // then 1 and 2 in the second. Offset 0 of the second is left out, being the same place as
      // the end of the first.
      if (!isStart && (block !== line || isBehindVoid)) yield new TextPoint({ key, offset: from });
      line = block;
      isBehindVoid = false;
      for (const offset of iterateOffsets(text, from, unit, reverse)) {
        yield new TextPoint({ key, offset });
      }
    } else if (pattern.type === 'VoidInline') {
      const inside = node.getFirstText();
      const isSkipped = relation.type === 'AtNode' || asks(controller, 'shouldSkipPointIn', node);
      // A void inline is a single place, offset 0 of its first text.
      if (inside && !isSkipped) yield new TextPoint({ key: inside.key, offset: 0 });
      // Makes the next text give its near border too, so the caret can stand between the void and
      // that text.
      isBehindVoid = true;
    } else if (pattern.type === 'VoidBlock') {
      // From outside, both edges are stops. From the front edge or from within, just the far one
      // is left, and from the far edge none.
      if (relation.type === 'Irrelative') yield new EdgePoint({ key: node.key, edge: front });
      if (relation.type !== 'End') yield new EdgePoint({ key: node.key, edge: far });
      line = undefined;
    } else if (pattern.type === 'EdgeSelectableNonVoidBlock') {
      // The far edge comes with the second visit, after the places inside.
      if (isBackTracking) yield new EdgePoint({ key: node.key, edge: far });
      else if (relation.type === 'Irrelative') yield new EdgePoint({ key: node.key, edge: front });
      line = undefined;
    }
  }
}

function* iterateOffsets(
  text: string,
  from: number,
  unit: DistanceUnit,
  reverse: boolean,
): Generator<number> {
  // The starting offset itself is not given, and an empty text gives nothing.
  let offset = from;
  while (reverse ? offset > 0 : offset < text.length) {
    if (unit === 'word') {
      // This is a distance, while the break functions below return the new offset itself.
      const distance = getMoveWordOffset(text, offset, reverse);
      offset += reverse ? -distance : distance;
    } else {
      offset = reverse ? previousBreak(text, offset) : nextBreak(text, offset);
    }
    yield offset;
  }
}

/** The place so many steps away; a negative distance walks backwards. */
export function pointAtDistance(
  controller: EditorController,
  at: AnyPoint,
  distance = 1,
  unit: DistanceUnit = 'offset',
): AnyPoint {
  const reverse = distance < 0;
  // A word step from the near edge crosses the whole node, however large the distance is: going
  // forwards, `before` becomes `after`.
  if (unit === 'word' && at.isEdgePoint && at.edge === (reverse ? 'after' : 'before')) {
    return at.set('edge', reverse ? 'before' : 'after');
  }
  // In the text `abcd`, from offset 1 with distance 2, the walk gives 2 and then 3, where `left`
  // reaches 0.
  let left = Math.abs(distance);
  for (const position of iteratePositionsFromPoint(controller, at, unit, reverse)) {
    left -= 1;
    if (left <= 0) return Point.create(position);
  }
  // With fewer places than steps, the caret ends at the border of the document.
  return pointAtNodeEdge(controller, controller.value.document, reverse ? 'start' : 'end');
}

/** A caret at the inner edge of a link moves out of it. */
export function correctPointInsideInlineOrBlock(
  controller: EditorController,
  point: AnyPoint,
): AnyPoint {
  const { document } = controller.value;
  const inline = point.isTextPoint ? document.getClosestInline(point.key) : undefined;
  if (!point.isTextPoint || !inline) return point;
  if (asks(controller, 'isVoid', inline) || asks(controller, 'isInlineBlock', inline)) return point;
  const place = getOffsetIn(inline, point);
  // The end of the text before the inline looks the same, but typing there doesn't lengthen the
  // link. An empty inline passes both tests and tries this side first.
  if (place === 0) {
    const previous = document.getPreviousText(inline.getFirstText()?.key ?? point.key);
    if (previous) return new TextPoint({ key: previous.key, offset: previous.text.length });
  }
  if (place === inline.text.length) {
    const next = document.getNextText(inline.getLastText()?.key ?? point.key);
    if (next) return new TextPoint({ key: next.key, offset: 0 });
  }
  return point;
}

/** How many characters of the element stand before the point. */
export function getOffsetIn(element: Element, point: TextPoint): number {
  // For texts `ab` and `cd`, offset 1 in the second is 2 + 1 = 3.
  return element.getOffset(point.key) + point.offset;
}
