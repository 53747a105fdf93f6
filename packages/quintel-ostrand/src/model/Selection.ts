/*
 * Holds the user's range as two points plus data and marks, and answers how that range lies in a
 * document. The points keep the direction in which the range was made; reading order is worked out
 * from node paths when a document is passed in, and remembered per selection and document. Moves
 * return a selection with one or both points replaced, and names such as 'start' are first
 * resolved to the anchor or focus. Questions about text content go through text points, so that
 * edges of nodes are handled in one place.
 */
import isDeepEqual from 'fast-deep-equal';
import { Element, type Node } from './Element.ts';
import {
  type Data,
  describe,
  ImmutableRecord,
  isPlainObject,
  type JsonOptions,
} from './ImmutableRecord.ts';
import { Mark } from './Mark.ts';
import { type NodeQueries, pointAtNodeEdge } from './nodeEdges.ts';
import { Path } from './Path.ts';
import { type AnyPoint, EdgePoint, isSamePoint, Point, TextPoint } from './Point.ts';
import { Text } from './Text.ts';
import { getWordRange } from './textUtils.ts';

export interface SelectionFields {
  data: Data;
  anchor: AnyPoint;
  focus: AnyPoint;
  /** The marks of the next typed text; null takes those at the caret. */
  marks: readonly Mark[] | null;
}

export type PointName = 'anchor' | 'focus' | 'start' | 'end';
export type NodeKlass = 'text' | 'block' | 'inline';
type PointMover = (point: AnyPoint, count: number) => AnyPoint;

/**
 * Remembers direction per selection and document, which relies on neither being changed in place.
 * Weak keys let entries go once the selection or document is no longer used.
 */
const IS_FORWARD_CACHE = new WeakMap<Selection, WeakMap<Element, boolean>>();

/** The user's range. The focus is where it ends, which may be before the anchor. */
export class Selection extends ImmutableRecord<SelectionFields> {
  readonly data: Data;
  readonly anchor: AnyPoint;
  readonly focus: AnyPoint;
  readonly marks: readonly Mark[] | null;

  constructor({ data, anchor, focus, marks }: SelectionFields) {
    super();
    // A shallow copy, so that keys the caller later adds to its own object do not show up here.
    this.data = { ...data };
    this.anchor = anchor;
    this.focus = focus;
    this.marks = marks;
    this.freeze();
  }

  /**
   * Both points are required, as `Point.create` throws on a missing one. Data that is no plain
   * object becomes `{}`, and marks that are no array become null.
   */
  static create(value: unknown): Selection {
    if (value instanceof Selection) return value;
    if (!isPlainObject(value)) {
      throw new Error(
        `\`Selection.create\` only accepts objects or range selections, but you passed it: ${describe(value)}`,
      );
    }
    const { data, anchor, focus, marks } = value;
    return new Selection({
      data: isPlainObject(data) ? data : {},
      anchor: Point.create(anchor),
      focus: Point.create(focus),
      marks: Array.isArray(marks) ? marks.map(Mark.create) : null,
    });
  }

  /**
   * Reads the points first; `Selection.create` then passes the finished points through unchanged.
   */
  static fromJSON(json: unknown): Selection {
    if (!isPlainObject(json)) return Selection.create(json);
    const { anchor, focus } = json;
    return Selection.create({
      ...json,
      anchor: Point.fromJSON(anchor),
      focus: Point.fromJSON(focus),
    });
  }

  static isSelection(value: unknown): value is Selection {
    return value instanceof Selection;
  }

  /** Collapsed, at one place. */
  static at(point: AnyPoint, data: Data = {}): Selection {
    return new Selection({ data, anchor: point, focus: point, marks: null });
  }

  /**
   * An edge point needs only an existing node. A text point needs a text and an offset from 0 up
   * to and including its length, so in 'abc' offset 3 is valid and 4 is not.
   */
  static isValidSelection(document: Element, selection: unknown): selection is Selection {
    if (!(selection instanceof Selection)) return false;
    return [selection.anchor, selection.focus].every((point) => {
      const node = document.getNode(point.key);
      if (!node || point.isEdgePoint) return Boolean(node);
      return point.offset >= 0 && node instanceof Text && point.offset <= node.text.length;
    });
  }

  /**
   * At an edge point there is no word to look for, so the whole node is taken, from its 'before'
   * to its 'after' edge. Gives null when a text point's node is not in the document.
   */
  static selectWordAtPoint(document: Element, point: AnyPoint): Selection | null {
    const { key } = point;
    if (point.isEdgePoint) {
      return Selection.create({ anchor: { key, edge: 'before' }, focus: { key, edge: 'after' } });
    }
    const text = document.getNode(key);
    if (!text) return null;
    const [start, end] = getWordRange(text.text, point.offset);
    return Selection.create({ anchor: { key, offset: start }, focus: { key, offset: end } });
  }

  get isCollapsed(): boolean {
    return isSamePoint(this.anchor, this.focus);
  }

  get isExpanded(): boolean {
    return !this.isCollapsed;
  }

  /**
   * Looking at the anchor is enough, since a collapsed selection has its focus at the same place.
   */
  get isCollapsedAtEdge(): boolean {
    return this.anchor.isEdgePoint && this.isCollapsed;
  }

  /** At a soft line break, the caret is shown at the start of the lower line. */
  get isHanging(): boolean {
    return this.isCollapsed && this.data.isHanging === true;
  }

  /**
   * Turning it off removes the entry instead of storing false. Otherwise `isEqual` would tell a
   * selection that never hung from one that was reset.
   */
  setHanging(isHanging: boolean): this {
    const { isHanging: _, ...data } = this.data;
    return this.set('data', isHanging ? { ...data, isHanging } : data);
  }

  get plainViewKey(): string {
    return `${this.anchor.viewKey}:${this.focus.viewKey}`;
  }

  get viewKey(): string {
    return `${this.plainViewKey}${this.isHanging ? ':hanging' : ''}`;
  }

  /**
   * Compares data and marks as well as the points, and the direction too: the same range with
   * anchor and focus swapped is not equal.
   */
  isEqual(other: Selection): boolean {
    return this === other || isDeepEqual(this.toComparable(), other.toComparable());
  }

  isForwardInDocument(document: Element): boolean {
    const { anchor, focus } = this;
    // In one node no paths are needed. An edge lies outside all offsets of its node, so an anchor
    // at 'before' comes first whatever the focus is.
    if (anchor.key === focus.key) {
      if (anchor.isEdgePoint) return anchor.edge === 'before';
      if (focus.isEdgePoint) return focus.edge === 'after';
      return anchor.offset <= focus.offset;
    }
    const anchorPath = anchor.getPathIn(document);
    const focusPath = focus.getPathIn(document);
    // When a node is not in the document the order is unknown, and the selection counts as
    // backward.
    if (!anchorPath || !focusPath) return false;
    // An edge of a node that contains the other point cannot be ordered by path. With the anchor
    // on block [0] and the focus in text [0, 1], 'before' means forward and 'after' backward.
    if (anchor.isEdgePoint && Path.isAncestor(anchorPath, focusPath)) {
      return anchor.edge === 'before';
    }
    if (focus.isEdgePoint && Path.isAncestor(focusPath, anchorPath)) return focus.edge === 'after';
    return Path.isBefore(anchorPath, focusPath);
  }

  /**
   * Computes the direction once for a given document; the stored value may be false, hence the
   * check against undefined.
   */
  isForward(document: Element): boolean {
    const byDocument = IS_FORWARD_CACHE.get(this) ?? new WeakMap<Element, boolean>();
    IS_FORWARD_CACHE.set(this, byDocument);
    const known = byDocument.get(document);
    if (known !== undefined) return known;
    const isForward = this.isForwardInDocument(document);
    byDocument.set(document, isForward);
    return isForward;
  }

  isBackward(document: Element): boolean {
    return !this.isForward(document);
  }

  /** The two points in reading order. */
  sort(document: Element): { start: AnyPoint; end: AnyPoint } {
    const { anchor, focus } = this;
    // The collapsed check comes first because two points at the same 'after' edge would otherwise
    // count as backward.
    const isForward = this.isCollapsed || this.isForward(document);
    return isForward ? { start: anchor, end: focus } : { start: focus, end: anchor };
  }

  getStart(document: Element): AnyPoint {
    return this.sort(document).start;
  }

  getEnd(document: Element): AnyPoint {
    return this.sort(document).end;
  }

  getPoint(name: PointName, document: Element): AnyPoint {
    // Anchor and focus are read directly; only start and end need the order in the document.
    return name === 'anchor' || name === 'focus' ? this[name] : this.sort(document)[name];
  }

  /** Replaces one point, named by its role or by its place. */
  setPoint(name: PointName, point: AnyPoint, document: Element): this {
    return this.set(this.#getRole(name, document), point);
  }

  /**
   * Start and end are converted by different rules, so that an edge facing away from the range
   * does not pull its node in. A collapsed selection is converted once and stays collapsed, which
   * two separate conversions could not ensure.
   */
  convertToTextPoints(document: Element): Record<PointName, TextPoint> {
    const { start, end } = this.sort(document);
    if (this.isCollapsed) {
      const point = start.convertToTextPoint(document);
      return { anchor: point, focus: point, start: point, end: point };
    }
    const startText = getStartText(start, document);
    const endText = getEndText(end, document);
    const isForward = this.isForward(document);
    return {
      anchor: isForward ? startText : endText,
      focus: isForward ? endText : startText,
      start: startText,
      end: endText,
    };
  }

  /** The closest node, a text's block, that holds both ends. */
  getClosestNode(document: Element): Node | null {
    const { start, end } = this.convertToTextPoints(document);
    const [startPath, endPath] = [start.getPathIn(document), end.getPathIn(document)];
    if (!startPath || !endPath) return null;
    // With both ends in one text, the common path is that text's own, and its block is taken
    // instead.
    const node = document.getNodeByPath(Path.common(startPath, endPath));
    return (node instanceof Text ? document.getClosestBlock(node.key) : node) ?? null;
  }

  /**
   * A collapsed and an expanded selection never match. For two collapsed ones only the place
   * counts, not data or marks.
   */
  isSameRange(range: Selection, document: Element): boolean {
    if (this.isCollapsed !== range.isCollapsed) return false;
    if (this.isCollapsed) return isSamePoint(this.anchor, range.anchor);
    const { start, end } = this.sort(document);
    return this.merge({ anchor: start, focus: end }).isEqual(range);
  }

  /** A range begins at no text's very end and ends at no text's very start. */
  shrinkBoundary(document: Element, ignoreEnd = false): this {
    const { start, end } = this.sort(document);
    if (this.isCollapsed || !start.isTextPoint || !end.isTextPoint) return this;
    // An end at offset 0 covers nothing of its text, so it moves back to the end of the text
    // before. With 'abc', 'def' and 'ghi', a range from 'abc' at 3 to 'ghi' at 0 becomes 'def'
    // from 0 to 3.
    const previous = end.offset === 0 && !ignoreEnd && document.getPreviousText(end.key);
    const newEnd = previous
      ? new TextPoint({ key: previous.key, offset: previous.text.length })
      : end;
    const isAtEnd = start.offset === document.getNode(start.key)?.text.length;
    const next = isAtEnd && document.getNextText(start.key);
    const newStart = next ? new TextPoint({ key: next.key, offset: 0 }) : start;
    // Built only to test the order of the new ends; the result below is merged into this
    // selection, which keeps its data and marks.
    const shrunk = new Selection({ data: {}, anchor: newStart, focus: newEnd, marks: null });
    // Between two neighbouring texts nothing is left, and the ends would cross.
    if (shrunk.isBackward(document)) return this;
    // Puts the new ends back in the original direction, so a backward selection stays backward.
    return this.isForward(document)
      ? this.merge({ anchor: newStart, focus: newEnd })
      : this.merge({ anchor: newEnd, focus: newStart });
  }

  isPointInSelection(point: AnyPoint, document: Element): boolean {
    const path = point.getPathIn(document);
    if (!path) return false;
    if (this.isCollapsed) return isSamePoint(point, this.anchor);
    const { start, end } = this.sort(document);
    const [startPath, endPath] = [start.getPathIn(document), end.getPathIn(document)];
    // Paths rule out nodes wholly outside the range. What remains to be checked is a point in the
    // same node as one of the ends.
    if (!startPath || !endPath || Path.isBefore(path, startPath) || Path.isAfter(path, endPath)) {
      return false;
    }
    // In the start's own node, an offset must not be smaller than the start's. With the start at
    // offset 2, the node's 'before' edge is outside and its 'after' edge passes.
    const isAfterStart =
      point.key !== start.key ||
      (point.isTextPoint
        ? !start.isTextPoint || point.offset >= start.offset
        : point.edge === 'after' || (start.isEdgePoint && start.edge === 'before'));
    // The mirror image for the end: with the end at offset 2, the 'before' edge passes and 'after'
    // is outside.
    const isBeforeEnd =
      point.key !== end.key ||
      (point.isTextPoint
        ? !end.isTextPoint || point.offset <= end.offset
        : point.edge === 'before' || (end.isEdgePoint && end.edge === 'after'));
    return isAfterStart && isBeforeEnd;
  }

  /**
   * Edges are converted to text points first, so a range from a node's 'before' to its 'after'
   * edge counts. Both ends must sit exactly at the node's first and last place.
   */
  isNodeFullySelected(key: string, document: Element): boolean {
    const node = document.getNode(key);
    if (!node || this.isCollapsed) return false;
    const { start, end } = this.convertToTextPoints(document);
    return start.isAtStartOfNode(node) && end.isAtEndOfNode(node);
  }

  /**
   * Both ends must lie in the node and leave some of it out; a range that only enters from one
   * side gives false, as does one with an edge point.
   */
  isNodePartiallySelected(key: string, document: Element): boolean {
    const node = document.getNode(key);
    const { start, end } = this.sort(document);
    if (!node || this.isCollapsed || start.isEdgePoint || end.isEdgePoint) return false;
    // For an element the point must belong to a descendant; for a text it must be in that very
    // text.
    const holds = (point: AnyPoint) =>
      node instanceof Element
        ? point.key !== node.key && node.hasNode(point.key)
        : point.key === node.key;
    return holds(start) && holds(end) && !(start.isAtStartOfNode(node) && end.isAtEndOfNode(node));
  }

  // Moves

  moveToAnchor(): this {
    return this.set('focus', this.anchor);
  }

  moveToFocus(): this {
    return this.set('anchor', this.focus);
  }

  moveToStart(document: Element): this {
    return this.#collapse(this.getStart(document));
  }

  moveToEnd(document: Element): this {
    return this.#collapse(this.getEnd(document));
  }

  moveAnchorTo(key: string, place: number | 'before' | 'after'): this {
    return this.set('anchor', createPoint(key, place));
  }

  moveFocusTo(key: string, place: number | 'before' | 'after'): this {
    return this.set('focus', createPoint(key, place));
  }

  /**
   * How far a count reaches is up to `mover`; the selection hands over its point and stores what
   * comes back.
   */
  moveAnchorForward(count: number, mover: PointMover): this {
    return this.set('anchor', mover(this.anchor, count));
  }

  /**
   * Uses the same mover as forward moves, with the count negated, so movers must handle negative
   * counts.
   */
  moveAnchorBackward(count: number, mover: PointMover): this {
    return this.set('anchor', mover(this.anchor, -count));
  }

  moveAnchorToStartOfNode(node: Node, controller: NodeQueries): this {
    return this.set('anchor', pointAtNodeEdge(controller, node, 'start'));
  }

  moveAnchorToEndOfNode(node: Node, controller: NodeQueries): this {
    return this.set('anchor', pointAtNodeEdge(controller, node, 'end'));
  }

  moveFocusToStartOfNode(node: Node, controller: NodeQueries): this {
    return this.set('focus', pointAtNodeEdge(controller, node, 'start'));
  }

  moveFocusToEndOfNode(node: Node, controller: NodeQueries): this {
    return this.set('focus', pointAtNodeEdge(controller, node, 'end'));
  }

  moveToStartOfNode(node: Node, controller: NodeQueries): this {
    return this.#collapse(pointAtNodeEdge(controller, node, 'start'));
  }

  moveToEndOfNode(node: Node, controller: NodeQueries): this {
    return this.#collapse(pointAtNodeEdge(controller, node, 'end'));
  }

  /**
   * The result runs forward, with the anchor at the node's start, whatever the direction was
   * before.
   */
  moveToRangeOfNode(node: Node, controller: NodeQueries): this {
    return this.moveAnchorToStartOfNode(node, controller).moveFocusToEndOfNode(node, controller);
  }

  /** Moves a point to an edge of the text, block or inline that holds it. */
  movePointEdgeKlass(
    controller: NodeQueries & { value: { document: Element } },
    pointName: PointName,
    edge: 'start' | 'end',
    klass: NodeKlass,
  ): this {
    const { document } = controller.value;
    const { key, isEdgePoint } = this.getPoint(pointName, document);
    // An edge point already stands for a whole node, so that node is used and `klass` has no say.
    // For a text point `klass` picks the text, its block or its inline.
    const node = isEdgePoint ? document.getNode(key) : getClosestOf(klass, key, document);
    return this.#moveToEdge(controller, pointName, edge, node);
  }

  /** The same with the text or block before or after that one. */
  movePointEdgeSideKlass(
    controller: NodeQueries & { value: { document: Element } },
    pointName: PointName,
    edge: 'start' | 'end',
    side: 'next' | 'previous',
    klass: 'text' | 'block',
  ): this {
    const { document } = controller.value;
    const node = getClosestOf(klass, this.getPoint(pointName, document).key, document);
    if (!node) return this;
    // Functions rather than results, so only the one lookup that is asked for runs.
    const find = {
      text: {
        next: () => document.getNextText(node.key),
        previous: () => document.getPreviousText(node.key),
      },
      block: {
        next: () => document.getNextBlock(node.key),
        previous: () => document.getPreviousBlock(node.key),
      },
    };
    // Without a neighbour on that side, the selection comes back unchanged.
    return this.#moveToEdge(controller, pointName, edge, find[klass][side]());
  }

  toJSON(options: JsonOptions = {}) {
    const { data, anchor, focus, marks } = this;
    return {
      data: { ...data },
      anchor: anchor.toJSON(options),
      focus: focus.toJSON(options),
      marks: marks?.map((mark) => mark.toJSON()) ?? null,
    };
  }

  /**
   * Keeps the keys, since without them offset 3 in two different texts would compare as equal.
   */
  protected toComparable() {
    return this.toJSON({ preserveKeys: true });
  }

  #moveToEdge(
    controller: NodeQueries & { value: { document: Element } },
    pointName: PointName,
    edge: 'start' | 'end',
    node: Node | undefined,
  ): this {
    if (!node) return this;
    const point = pointAtNodeEdge(controller, node, edge);
    // The name is resolved by the order before the move. Moving 'start' past the end therefore
    // leaves a selection of the other direction, and the roles are not swapped back.
    return this.setPoint(pointName, point, controller.value.document);
  }

  #getRole(name: PointName, document: Element): 'anchor' | 'focus' {
    if (name === 'anchor' || name === 'focus') return name;
    // Forward, start is the anchor and end the focus. Backward, both are exchanged: for 'end' the
    // test is false === false, which gives the anchor.
    return (name === 'start') === this.isForward(document) ? 'anchor' : 'focus';
  }

  #collapse(point: AnyPoint): this {
    return this.merge({ anchor: point, focus: point });
  }
}

/**
 * For 'text' this is the node of the key itself, which for an edge point may be an element.
 */
function getClosestOf(klass: NodeKlass, key: string, document: Element): Node | undefined {
  if (klass === 'text') return document.getNode(key);
  return klass === 'block' ? document.getClosestBlock(key) : document.getClosestInline(key);
}

function createPoint(key: string, place: number | 'before' | 'after'): AnyPoint {
  return typeof place === 'number'
    ? new TextPoint({ key, offset: place })
    : new EdgePoint({ key, edge: place });
}

/**
 * A start at 'after' must not fall back into its node, where `convertToTextPoint` would put it.
 * After a node with 'ab' and followed by 'cd', it becomes 'cd' at 0 rather than 'ab' at 2.
 */
function getStartText(start: AnyPoint, document: Element): TextPoint {
  if (start.isTextPoint || start.edge === 'before') return start.convertToTextPoint(document);
  const next = document.getNextText(start.key);
  // Behind the last text nothing follows: the range is empty there, not the whole document.
  return next ? new TextPoint({ key: next.key, offset: 0 }) : getDocumentEdge(document, 'end');
}

/**
 * The counterpart for the end: at a 'before' edge it goes to the end of the text before the node,
 * or to the document's start if there is none.
 */
function getEndText(end: AnyPoint, document: Element): TextPoint {
  if (end.isTextPoint || end.edge === 'after') return end.convertToTextPoint(document);
  const previous = document.getPreviousText(end.key);
  return previous
    ? new TextPoint({ key: previous.key, offset: previous.text.length })
    : getDocumentEdge(document, 'start');
}

/**
 * In a document without texts the point takes the document's own key and offset 0.
 */
function getDocumentEdge(document: Element, where: 'start' | 'end'): TextPoint {
  const text = where === 'start' ? document.getFirstText() : document.getLastText();
  return new TextPoint({
    key: text?.key ?? document.key,
    offset: where === 'start' ? 0 : (text?.text.length ?? 0),
  });
}
