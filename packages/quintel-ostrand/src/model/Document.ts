/*
 * Defines the root of an immutable content tree and answers questions about a range in it: which
 * marks, texts, blocks and inlines it covers, and what it looks like when cut out as a tree of its
 * own. A query usually puts the ends of the range in order or turns them into text points, finds
 * their paths by key through the lookups inherited from `Element`, and gathers what lies between.
 * No method edits the document in place; a fragment comes from splitting a copy. Whether a node is
 * void or selectable is left to a controller that the caller passes in.
 */
import {
  Block,
  countChildren,
  Element,
  Inline,
  type Node,
  nodeFromJSON,
  type StoredFields,
} from './Element.ts';
import { NodeNotFoundError } from './errors.ts';
import { describe, isPlainObject, type JsonOptions } from './ImmutableRecord.ts';
import { keyUtils } from './keyUtils.ts';
import { type Mark, setUtils } from './Mark.ts';
import { isSelectableBlock, type NodeQueries } from './nodeEdges.ts';
import { type NodePath, Path } from './Path.ts';
import type { AnyPoint, TextPoint } from './Point.ts';
import { Selection } from './Selection.ts';
import { Text } from './Text.ts';

/**
 * A shared result for answers without marks. It is frozen because several callers may hold the
 * same array.
 */
const noMarks: readonly Mark[] = Object.freeze([]);

const assertIsBlock = NodeNotFoundError.createAssertNotFoundError('block', Block.isBlock);

/** The root element. Besides the tree it answers what a range covers. */
export class Document extends Element {
  /**
   * `type` is accepted but ignored: `merge` and `withChildren` rebuild an element from its stored
   * fields, type included, while a document sets its own.
   */
  constructor(fields: Omit<StoredFields, 'type'> & { type?: string }) {
    const { key, data, nodes } = fields;
    super({ key, type: '', data, nodes });
    this.freeze();
  }

  /**
   * Returns a document as it is and builds one from a plain object; no argument gives an empty
   * document. Fields of the wrong kind are replaced, not refused: a key that is no string gives
   * way to a new one, and `nodes` that is no array to an empty list. The members of `nodes` are
   * not converted here, so raw JSON has to go through `fromJSON`.
   */
  static create(value: unknown = {}): Document {
    if (value instanceof Document) return value;
    if (!isPlainObject(value)) {
      throw new Error(
        `\`Document.create\` only accepts objects or documents, but you passed it: ${describe(value)}`,
      );
    }
    const { key, data, nodes } = value;
    if (typeof key === 'string') keyUtils.reserve(key);
    return new Document({
      key: typeof key === 'string' ? key : keyUtils.create(),
      data: isPlainObject(data) ? data : {},
      nodes: Array.isArray(nodes) ? nodes : [],
    });
  }

  /**
   * `nodeFromJSON` lets nodes that are already built pass through, so a list may mix them with raw
   * JSON. Anything but a plain object goes straight to `create`, which returns a document
   * unchanged, makes an empty one for undefined and throws for the rest.
   */
  static fromJSON(json: unknown): Document {
    if (!isPlainObject(json)) return Document.create(json);
    const { nodes } = json;
    return Document.create({
      ...json,
      nodes: Array.isArray(nodes) ? nodes.map(nodeFromJSON) : [],
    });
  }

  static isDocument(value: unknown): value is Document {
    return value instanceof Document;
  }

  /**
   * The option reaches the children through `nodesToJSON`. Without `preserveKeys` no key is
   * written, and reading the JSON back gives new ones.
   */
  toJSON(options: JsonOptions = {}) {
    return {
      klass: 'document' as const,
      data: { ...this.data },
      nodes: this.nodesToJSON(options),
      ...(options.preserveKeys && { key: this.key }),
    };
  }

  // Marks

  /** Every mark somewhere in the range. */
  getMarksAtRange(range: Selection): readonly Mark[] {
    if (range.isCollapsedAtEdge) return noMarks;
    const { start, end } = range.convertToTextPoints(this);
    if (range.isCollapsed) return this.getMarksAtPosition(start.key, start.offset);
    // The texts at the ends are clipped and those between count in full. For "abcd" from offset 2
    // to "xyz" up to offset 1, the union takes the marks of offsets 2 to 4 in the first text and 0
    // to 1 in the second.
    return this.getTextsBetweenPositions(start.key, end.key).reduce((marks, text) => {
      const [from, to] = getBounds(text, start, end);
      return setUtils.union(marks, text.getMarksBetweenOffsets(from, to));
    }, noMarks);
  }

  /** The marks of the whole range, which a toolbar shows as on. */
  getActiveMarksAtRange(range: Selection): readonly Mark[] {
    if (range.isCollapsedAtEdge || !Selection.isValidSelection(this, range)) return noMarks;
    const { start, end } = range.convertToTextPoints(this);
    if (range.isCollapsed) return this.getMarksAtPosition(start.key, start.offset);
    const texts = this.getTextsBetweenPositions(start.key, end.key);
    let active: readonly Mark[] | undefined;
    for (const text of texts) {
      const [from, to] = getBounds(text, start, end);
      // What is selected of a text at the ends may be nothing.
      if (from >= to) continue;
      const marks = text.getActiveMarksBetweenOffsets(from, to);
      // The first text with selected characters sets the marks, and later ones can only take some
      // away. `active` therefore starts as undefined, since an empty array would keep the
      // intersection empty from the beginning. Once nothing is left, no further text can bring a
      // mark back and the loop ends.
      active = active ? setUtils.intersect(active, marks) : marks;
      if (active.length === 0) break;
    }
    // In empty lines, the marks are those of what will be typed.
    return active ?? texts[0]?.getActiveMarksBetweenOffsets(start.offset, start.offset) ?? noMarks;
  }

  /** The marks that text typed at a caret takes. */
  getMarksAtPosition(key: string, offset: number): readonly Mark[] {
    const text = this.getNode(key);
    if (!(text instanceof Text)) return noMarks;
    const marks = text.getMarksAtIndex(offset);
    // At offset 0 the caret continues the text before it, so typing right behind a bold word stays
    // bold even if the caret is counted in the next text. This holds only inside one block: the
    // first text of a block uses its own marks, and so does a block without characters.
    const block = offset === 0 ? this.getClosestBlock(key) : undefined;
    if (!block || block.text === '') return marks;
    const previous = this.getPreviousText(key);
    return previous && block.hasNode(previous.key)
      ? previous.getMarksAtIndex(previous.text.length)
      : marks;
  }

  /** The marks that text typed over the range takes: those of its first character. */
  getInsertMarksAtRange(range: Selection): readonly Mark[] {
    if (range.isCollapsedAtEdge) return noMarks;
    const { start, end } = range.convertToTextPoints(this);
    if (range.isCollapsed) return this.getMarksAtPosition(start.key, start.offset);
    const first = this.getTextsBetweenPositions(start.key, end.key).find((text) => {
      const [from, to] = getBounds(text, start, end);
      return from < to;
    });
    // The index passed is the position behind the character. With `start.offset` 3, the first
    // selected character lies between 3 and 4, so 4 is asked for. If the range begins at the end
    // of its start text, `first` is a later text and the index is 0 + 1.
    return first?.getMarksAtIndex((first.key === start.key ? start.offset : 0) + 1) ?? noMarks;
  }

  // Nodes and blocks

  /** The top-level nodes of the range, and what lies in it below them. */
  getNodesAtRange(range: Selection | null): Node[] {
    if (!range) return [];
    const { start, end } = range.sort(this);
    const [startPath, endPath] = [start.getPathIn(this), end.getPathIn(this)];
    if (!startPath || !endPath) return [];
    const touches = (path: NodePath) =>
      [startPath, endPath].some((edge) => {
        const order = Path.compare(path, edge);
        return order === 0 || order === null;
      }) ||
      (range.isExpanded && Path.isAfter(path, startPath) && Path.isBefore(path, endPath));
    const found: Node[] = [];
    const collect = (node: Node, path: NodePath) => {
      found.push(node);
      if (!(node instanceof Element)) return;
      // A parent is added before its children, which gives document order. A child that is not
      // touched is skipped with everything below it.
      for (const [index, child] of node.nodes.entries()) {
        const childPath = [...path, index];
        if (touches(childPath)) collect(child, childPath);
      }
    };
    // A path is empty when that end names the document itself; the loop then begins at the first
    // child or runs to the last one. Top-level nodes are collected without asking `touches`, which
    // filters only what is below them.
    const [first = 0] = startPath;
    const [last = this.nodes.length - 1] = endPath;
    for (let index = first; index <= last; index += 1) {
      const node = this.nodes[index];
      if (node) collect(node, [index]);
    }
    return found;
  }

  /**
   * Cuts the range out as a document of its own. `flatten` removes the containers that hold only
   * the cut part.
   */
  getFragmentAtRange(range: Selection, flatten = false): Document {
    if (!this.hasNode(range.anchor.key) || !this.hasNode(range.focus.key)) return Document.create();
    const { start, end } = range.sort(this);
    const startPath = this.assertPath(start.key);
    const endPath = this.assertPath(end.key);
    // The whole document is selected.
    if (startPath.length === 0 || endPath.length === 0) return this;
    // An edge point at the end is split behind its last child, so that its whole content stays in
    // the cut. The end is split before the start because a split moves only what follows it:
    // `startPath` stays valid, while the opposite order would shift `endPath`.
    const endPosition = end.isTextPoint ? end.offset : countChildren(this.getNode(end.key));
    // The copy leaves the table of keys to this document, which lives on.
    const cut = splitUp(
      splitUp(this.merge({}), endPath, endPosition),
      startPath,
      getStartPosition(start),
    );
    const [first = 0] = startPath;
    const [last = 0] = endPath;
    // Each split adds one top-level node. With `first` 1 and `last` 2, the pieces are 1 (before
    // the cut), 2 and 3 (the cut) and 4 (after it), so the slice runs from 2 up to, but not
    // including, 4.
    let nodes = cut.nodes.slice(first + 1, last + 2);
    if (flatten) {
      const depths = [start, end].map((point) => this.#getDepth(point));
      // Unwraps at most as many levels as lie above the shallower end, and stops as soon as there
      // are siblings. For two ends in a paragraph at [0, 1] the depth is 2, so `left` is 1 and
      // only the container at [0] is removed, not the paragraph.
      for (let left = Math.min(...depths) - 1; left > 0 && nodes.length === 1; left -= 1) {
        const [only] = nodes;
        if (!(only instanceof Element)) break;
        nodes = [...only.nodes];
      }
    }
    return Document.create({ nodes });
  }

  getTextsAtRange(range: Selection): Text[] {
    const { start, end } = range.convertToTextPoints(this);
    return this.getTextsBetweenPositions(start.key, end.key);
  }

  /** The blocks that hold the text of the range. */
  getLeafBlocksAtRange(range: Selection): Block[] {
    const { start, end } = range.convertToTextPoints(this);
    const first = this.getClosestBlockFromPoint(start.key);
    if (!first) return [];
    if (start.key === end.key) return [first];
    // Several texts can share a block, and a set keeps each block once, in the order of insertion.
    const blocks = new Set<Block>([first]);
    for (const text of this.getTextsBetweenPositions(start.key, end.key)) {
      const block = this.getClosestBlock(text.key);
      if (block) blocks.add(block);
    }
    return [...blocks];
  }

  /** The blocks of the range on the level where its two ends part. */
  getHighestLevelBlocksAtRange(range: Selection): Node[] {
    const { anchor, focus } = range;
    if (!this.hasNode(anchor.key) || !this.hasNode(focus.key)) return [];
    if (anchor.isEdgePoint && anchor.key === focus.key) return [this.assertNode(anchor.key)];
    const { start, end } = range.convertToTextPoints(this);
    const first = this.getClosestBlock(start.key);
    const last = this.getClosestBlock(end.key);
    if (!first || !last) return [];
    if (first === last) return [first];
    const [firstPath, lastPath] = [this.assertPath(first.key), this.assertPath(last.key)];
    // The first index at which the paths differ picks the level. For blocks at [0, 1, 0] and [0,
    // 3] the common path is [0], and the result is children 1 to 3 of that element, whether or not
    // they hold text directly.
    const common = Path.common(firstPath, lastPath);
    return this.assertElementByPath(common).nodes.slice(
      firstPath[common.length] ?? 0,
      (lastPath[common.length] ?? 0) + 1,
    );
  }

  getRootBlocksAtRange(range: Selection | null): Node[] {
    if (!range) return [];
    const { start, end } = range.convertToTextPoints(this);
    const [first] = this.getPath(start.key) ?? [];
    const [last] = this.getPath(end.key) ?? [];
    // An end whose key is unknown, or is the document's own, has no top-level index, and the
    // result is then empty.
    return first === undefined || last === undefined ? [] : this.nodes.slice(first, last + 1);
  }

  getRootInlinesAtRange(range: Selection | null): Inline[] {
    if (!range) return [];
    const inlines = this.getTextsAtRange(range).map((text) => this.getFurthsestInline(text.key));
    // Texts outside inlines give undefined and drop out here; texts that share an outermost inline
    // yield it once.
    return [...new Set(inlines.filter(Inline.isInline))];
  }

  /** The node itself if it is a block, else the closest one around it. */
  getClosestBlockFromPoint(key: string): Block | undefined {
    const node = this.getNode(key);
    return Block.isBlock(node) ? node : this.getClosestBlock(key);
  }

  /** The deepest element that has both nodes below it. */
  getCommonAncestor(keyA: string, keyB: string): Element | undefined {
    const [a, b] = [this.getPath(keyA), this.getPath(keyB)];
    if (!a || !b) return undefined;
    // The parents are compared, not the nodes, so that the result lies above both even if one
    // contains the other: for [0, 1] and [0, 1, 2] it is the element at [0].
    const node = this.getNodeByPath(Path.common(Path.parent(a), Path.parent(b)));
    return node instanceof Element ? node : undefined;
  }

  isNodeInRange(key: string, range: Selection | null): boolean {
    const path = this.getPath(key);
    return path !== null && this.isNodeInRangeByPath(path, range);
  }

  isNodeInRangeByPath(path: NodePath, range: Selection | null): boolean {
    if (!range || range.isCollapsedAtEdge) return false;
    const { start, end } = range.sort(this);
    const [startPath, endPath] = [start.getPathIn(this), end.getPathIn(this)];
    if (!startPath || !endPath) return false;
    const isIn = (outer: NodePath) => Path.isEqual(outer, path) || Path.isAncestor(outer, path);
    // A range that starts behind a node or ends in front of it leaves out the node and its
    // content. The comparison of paths below cannot tell, because the point and the node have the
    // same path.
    if (start.isEdgePoint && start.edge === 'after' && isIn(startPath)) return false;
    if (end.isEdgePoint && end.edge === 'before' && isIn(endPath)) return false;
    return !Path.isBefore(path, startPath) && !Path.isAfter(path, endPath);
  }

  // Questions that plug-ins answer

  getClosestVoid(key: string, controller: NodeQueries): Element | undefined {
    // `getClosest` asks neither the node itself nor the document, so a void element is found only
    // from a node inside it.
    return this.getClosest(key, (node) => Boolean(controller.query('isVoid', node)));
  }

  hasVoidParent(key: string, controller: NodeQueries): boolean {
    return this.getClosestVoid(key, controller) !== undefined;
  }

  getClosestSelectableBlock(key: string, controller: NodeQueries): Element | null {
    // The nearest element comes first, beginning with the node itself if it is one. The array can
    // be reversed in place because `#getChain` builds a new one for each call.
    const chain = this.#getChain(key).reverse();
    return chain.find((node) => isSelectableBlock(node, controller)) ?? null;
  }

  /** Looks from the node with the key `rootKey` downwards. */
  getFurthestSelectableBlock(
    key: string,
    rootKey: string,
    controller: NodeQueries,
  ): Element | null {
    const chain = this.#getChain(key);
    // The root takes part in the search. If it is neither the node nor one of its ancestors, the
    // answer is null.
    const from = chain.findIndex((node) => node.key === rootKey);
    if (from < 0) return null;
    return chain.slice(from).find((node) => isSelectableBlock(node, controller)) ?? null;
  }

  /** The ancestors, the document first, and the node itself if it is an element. */
  #getChain(key: string): Element[] {
    const node = this.getNode(key);
    return [...this.getAncestors(key), ...(node instanceof Element ? [node] : [])];
  }

  /**
   * Measures how deep an end lies for `flatten`. A text point counts by its closest block, which
   * keeps that block from being unwrapped; a text without a block around it throws.
   */
  #getDepth(point: AnyPoint): number {
    if (point.isEdgePoint) return this.assertPath(point.key).length;
    const block = assertIsBlock(
      this.getClosestBlock(point.key),
      'Document.assertClosestBlock',
      point.key,
    );
    return this.assertPath(block.key).length;
  }
}

/**
 * A text that holds both ends gets both offsets. The bounds can be equal, as when a range starts
 * at the end of one text or stops at offset 0 of another, so callers that need characters check
 * `from < to`.
 */
function getBounds(text: Text, start: TextPoint, end: TextPoint): [from: number, to: number] {
  return [
    text.key === start.key ? start.offset : 0,
    text.key === end.key ? end.offset : text.text.length,
  ];
}

/**
 * An edge point splits in front of the first child, which puts the whole content of its node into
 * the cut.
 */
const getStartPosition = (start: AnyPoint) => (start.isTextPoint ? start.offset : 0);

/** Splits a node, and then each of its ancestors behind the part that was cut. */
function splitUp(document: Document, path: NodePath, position: number): Document {
  let result = document.splitNode(path, position);
  // For the path [1, 0, 2], the text is split first, then [1, 0] at index 3 and [1] at index 1.
  // The loop stops above depth 0, so the document itself is never split, and the halves end up as
  // neighbours at the top level.
  for (let depth = path.length - 1; depth > 0; depth -= 1) {
    result = result.splitNode(path.slice(0, depth), (path[depth] ?? 0) + 1);
  }
  return result;
}
