/*
 * Supplies the shared vocabulary of selection changes, movers for single points, and tests of
 * where a node lies relative to a range. The movers are curried: once all four arguments are known
 * they yield a function from selection to selection, which computes a result but applies nothing
 * to the controller. The tests compare paths in document order and add the case of edge points,
 * whose position a path alone does not tell.
 */
import type { Document } from './Document.ts';
import type { EditorController } from './EditorController.ts';
import type { Node } from './Element.ts';
import { pointAtNodeEdge } from './nodeEdges.ts';
import { type NodePath, Path } from './Path.ts';
import type { AnyPoint, EdgeName } from './Point.ts';
import { type DistanceUnit, pointAtDistance } from './pointNavigation.ts';
import type { PointName, Selection } from './Selection.ts';

/** What caused a change of the selection. */
export const SelectionTrigger = {
  Selecting: 'selecting',
  SelectStart: 'selectStart',
  SelectAll: 'selectAll',
  MoveUpward: 'moveUpward',
  MoveDownward: 'moveDownward',
  MoveBackward: 'moveBackward',
  MoveForward: 'moveForward',
  MultipleClick: 'multipleClick',
  ShiftSelect: 'shiftSelect',
  GroupSelectAll: 'groupSelectAll',
  Dragging: 'dragging',
  UserSelect: 'userSelect',
  UserAction: 'useAction',
} as const;

export type SelectionTrigger = (typeof SelectionTrigger)[keyof typeof SelectionTrigger];

// Contexts of insertions, which operations carry.
export const unwrapTpl = () => 'ov/cmd/unwrap';
export const insertBlockTpl = () => 'ov/cmd/insblock';
export const insertInlineTpl = () => 'ov/cmd/insinline';
/**
 * The path becomes part of the string: a path of 0 and 1 gives "ov/cmd/ins([0,1])".
 */
export const insertTpl = (path: NodePath) => `ov/cmd/ins(${JSON.stringify(path)})`;

/** The edge of a node that a walk in this direction meets first. */
export function getEdge(isStart: boolean, reverse: boolean): EdgeName {
  // Walking forward, the start edge is 'before' and the end edge is 'after'; walking in reverse
  // swaps the two.
  return isStart === reverse ? 'after' : 'before';
}

export const pointAtStartOfNode = (controller: EditorController, node: Node) =>
  pointAtNodeEdge(controller, node, 'start');
export const pointAtEndOfNode = (controller: EditorController, node: Node) =>
  pointAtNodeEdge(controller, node, 'end');

/** Leaves an argument of a curried function open. */
export const placeholder: unique symbol = Symbol('placeholder');

type Open<Args extends unknown[]> = {
  /**
   * Each place may be missing or hold the placeholder; both leave it open for a later call.
   */
  [Index in keyof Args]?: Args[Index] | typeof placeholder;
};

interface Curried<Args extends unknown[], Result> {
  (...args: Args): Result;
  // biome-ignore lint/suspicious/noExplicitAny: the remaining arguments depend on the open places.
  (...args: Open<Args>): (...rest: any[]) => any;
}

/**
 * Collects arguments over several calls until the first count places are filled, then calls the
 * function. With a count of 4, the call (c, placeholder, 1) leaves two places open; ('focus')
 * fills the gap, giving c, 'focus', 1; ('word') completes the list.
 */
function curry<Args extends unknown[], Result>(
  fn: (...args: Args) => Result,
  count: number,
  given: readonly unknown[] = [],
): Curried<Args, Result> {
  const take = (...next: unknown[]) => {
    const rest = [...next];
    // Open places are filled from left to right. Each fill shifts a value off the copy, so only
    // what is left over may be appended afterwards.
    const filled = given.map((arg) =>
      arg === placeholder && rest.length > 0 ? rest.shift() : arg,
    );
    const args = [...filled, ...rest];
    const isComplete = args.length >= count && !args.slice(0, count).includes(placeholder);
    // An incomplete call returns a new function with its own list, so a partly filled one can be
    // reused for different arguments.
    return isComplete ? fn(...(args as Args)) : curry(fn, count, args);
  };
  return take as Curried<Args, Result>;
}

type MoveArguments = [
  controller: EditorController,
  pointName: PointName,
  distance: number,
  unit: DistanceUnit,
];

/** Returns a function that moves one point of a selection. */
export const movePointForward = curry<MoveArguments, (selection: Selection) => Selection>(
  (controller, pointName, distance, unit) => (selection) => {
    // A distance of zero returns the same selection object, without a query.
    if (distance === 0) return selection;
    const { document } = controller.value;
    const point = selection.getPoint(pointName, document);
    const moved = controller.query(pointAtDistance, point, distance, unit);
    return selection.setPoint(pointName, moved, document);
  },
  4,
);

/**
 * Negates the distance and shares the forward mover. Zero becomes -0, which still equals 0 there
 * and leaves the selection alone.
 */
export const movePointBackward = curry<MoveArguments, (selection: Selection) => Selection>(
  (controller, pointName, distance, unit) =>
    movePointForward(controller, pointName, -distance, unit),
  4,
);

export const movePointWordForward = (controller: EditorController, pointName: PointName) =>
  movePointForward(controller, pointName, 1, 'word');
export const movePointWordBackward = (controller: EditorController, pointName: PointName) =>
  movePointBackward(controller, pointName, 1, 'word');

/**
 * Includes the node itself, so an edge point counts both at the node and at a container around it.
 */
const isIn = (node: NodePath, outer: NodePath) =>
  Path.isEqual(outer, node) || Path.isAncestor(outer, node);

/** Whether the point lies behind the node, at the node's own edge or at a container's. */
export const isEdgeAfter = (point: AnyPoint, pointPath: NodePath, nodePath: NodePath) =>
  point.isEdgePoint && point.edge === 'after' && isIn(nodePath, pointPath);
/**
 * The mirror of the test above: a point at the 'before' edge of [1] lies in front of [1] and of
 * [1, 0].
 */
export const isEdgeBefore = (point: AnyPoint, pointPath: NodePath, nodePath: NodePath) =>
  point.isEdgePoint && point.edge === 'before' && isIn(nodePath, pointPath);

export function isNodeSelected(
  document: Document,
  node: Node | null | undefined,
  selection: Selection,
): boolean {
  // A caret at an edge lies beside a node, so it selects none.
  if (!node || selection.isCollapsedAtEdge) return false;
  // Sorting makes a backward selection give the same answer as a forward one.
  const { start, end } = selection.sort(document);
  const path = document.getPath(node.key);
  const startPath = start.getPathIn(document);
  const endPath = end.getPathIn(document);
  if (!path || !startPath || !endPath) return false;
  // Comparing paths is not enough here: a range that starts at the 'after' edge of [1] has the
  // start path [1], equal to the node's, yet the node lies outside the range.
  const isBefore = Path.isAfter(startPath, path) || isEdgeAfter(start, startPath, path);
  const isBehind = Path.isBefore(endPath, path) || isEdgeBefore(end, endPath, path);
  // Whatever is neither before nor behind the range counts, so a text that is only partly covered
  // is selected, too.
  return !isBefore && !isBehind;
}
