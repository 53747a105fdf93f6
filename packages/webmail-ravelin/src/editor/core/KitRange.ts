/*
 * Holds two boundaries, each a container and an offset, and moves them about an editor's body.
 * Inserting, deleting and extracting go through a native range, whose boundaries `adopt` then
 * takes over. To keep a place through other edits, callers take a bookmark, which puts marker
 * elements into the text, or an address, which is worked out from the body. Nothing the user sees
 * as selected changes until `select` passes the range to the browser.
 */
import { isElement } from '../../dom/domUtils.ts';
import { generator } from '../../utils/generator.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { EditorRange, RangeAddress, RangeBookmark } from '../types.ts';
import {
  after,
  type Boundary,
  before,
  getChildAt,
  getChildBefore,
  getLength,
  isAfter,
  isAtEnd,
  isText,
} from './boundary.ts';
import { dtd } from './dtd.ts';
import { fromAddress, toAddress } from './rangeAddress.ts';
import { applyInlineStyle, removeInlineStyle } from './rangeInlineStyle.ts';

export interface KitRangeConfig {
  cfg_document: Document;
  cfg_body: HTMLElement;
}

/**
 * A range in the text of an editor. Unlike a native range, it doesn't follow changes of the document,
 * so nothing has to keep it up to date while the user types.
 */
export class KitRange implements EditorRange {
  readonly document: Document;
  readonly body: HTMLElement;
  isItemRange?: boolean;
  /**
   * Replaced as a whole, not changed in place, because the start, the end and clones can share one
   * object.
   */
  private start: Boundary;
  private end: Boundary;

  /** Collapsed at the start of the body. */
  constructor({ cfg_document, cfg_body }: KitRangeConfig) {
    this.document = cfg_document;
    this.body = cfg_body;
    this.start = { container: cfg_body, offset: 0 };
    this.end = this.start;
  }

  get startContainer(): Node {
    return this.start.container;
  }

  get startOffset(): number {
    return this.start.offset;
  }

  get endContainer(): Node {
    return this.end.container;
  }

  get endOffset(): number {
    return this.end.offset;
  }

  get collapsed(): boolean {
    const { start, end } = this;
    return start.container === end.container && start.offset === end.offset;
  }

  /**
   * Caps the offset at the container's length, and takes the end along if it would fall behind.
   * With 1 to 3 of `hello` covered, a start of 4 gives a caret at 4, and a start of 9 gives one at
   * 5.
   */
  setStart(container: Node, offset: number): this {
    this.start = { container, offset: Math.min(offset, getLength(container)) };
    if (isAfter(this.start, this.end)) this.end = this.start;
    return this;
  }

  setEnd(container: Node, offset: number): this {
    this.end = { container, offset: Math.min(offset, getLength(container)) };
    if (isAfter(this.start, this.end)) this.start = this.end;
    return this;
  }

  setStartBefore(node: Node): this {
    const { container, offset } = before(node);
    return this.setStart(container, offset);
  }

  setStartAfter(node: Node): this {
    const { container, offset } = after(node);
    return this.setStart(container, offset);
  }

  setEndBefore(node: Node): this {
    const { container, offset } = before(node);
    return this.setEnd(container, offset);
  }

  setEndAfter(node: Node): this {
    const { container, offset } = after(node);
    return this.setEnd(container, offset);
  }

  setStartAtFirst(node: Node): this {
    return this.setStart(node, 0);
  }

  setStartAtLast(node: Node): this {
    return this.setStart(node, getLength(node));
  }

  setEndAtFirst(node: Node): this {
    return this.setEnd(node, 0);
  }

  setEndAtLast(node: Node): this {
    return this.setEnd(node, getLength(node));
  }

  selectNode(node: Node): this {
    this.start = before(node);
    this.end = after(node);
    return this;
  }

  selectNodeContents(node: Node): this {
    this.start = { container: node, offset: 0 };
    this.end = { container: node, offset: getLength(node) };
    return this;
  }

  collapse(toStart?: boolean | 0 | 1): this {
    if (toStart) this.end = this.start;
    else this.start = this.end;
    return this;
  }

  cloneRange(): KitRange {
    const copy = new KitRange({ cfg_document: this.document, cfg_body: this.body });
    copy.start = this.start;
    copy.end = this.end;
    if (this.isItemRange) copy.isItemRange = true;
    return copy;
  }

  /**
   * Throws if an edit has since made a container shorter than its offset, so a range from before
   * such an edit can't be used here.
   */
  toNative(): Range {
    const range = this.document.createRange();
    range.setStart(this.startContainer, this.startOffset);
    range.setEnd(this.endContainer, this.endOffset);
    return range;
  }

  insertNode(node: Node): this {
    // Inserting at the edge of a text would leave an empty text behind.
    if (this.collapsed) this.txtToElmBoundary();
    const range = this.toNative();
    range.insertNode(node);
    return this.adopt(range);
  }

  deleteContents(): this {
    const range = this.toNative();
    range.deleteContents();
    // The old boundaries may lie in removed nodes; the browser's range has collapsed to where the
    // contents were.
    return this.adopt(range);
  }

  extractContents(): DocumentFragment {
    const range = this.toNative();
    const contents = range.extractContents();
    this.adopt(range);
    return contents;
  }

  cloneContents(): DocumentFragment {
    return this.toNative().cloneContents();
  }

  select(noFill?: boolean | 0 | 1): this {
    const { startContainer } = this;
    // An empty element gets a filler text to hold the caret, unless `noFill` is set. The check
    // below leaves out elements that may not contain a `span`.
    const needsFill =
      !noFill && this.collapsed && isElement(startContainer) && !startContainer.firstChild;
    if (needsFill && dtd[startContainer.tagName]?.span) {
      const text = this.document.createTextNode(domHelper.fillChar);
      startContainer.append(text);
      this.setStart(text, text.length).collapse(true);
    }
    // The anchor is the start and the focus the end, so a selection the user made backwards comes
    // out forwards.
    this.document
      .getSelection()
      ?.setBaseAndExtent(this.startContainer, this.startOffset, this.endContainer, this.endOffset);
    return this;
  }

  setCursor(toEnd?: boolean | 0 | 1, noFill?: boolean | 0 | 1): this {
    return this.collapse(!toEnd).select(noFill);
  }

  /**
   * Moves both ends inward through nested elements without losing content. Around a paragraph that
   * holds only a `b`, the start goes from the body to offset 0 of the paragraph, then to 0 of the
   * `b`, and stops at its text. A caret is left alone.
   */
  shrinkBoundary(ignoreEnd?: boolean | 0 | 1): this {
    while (!this.collapsed) {
      const child = getChildAt(this.start);
      if (!child || !canHoldCaret(child)) break;
      this.setStartAtFirst(child);
    }
    while (!ignoreEnd && !this.collapsed) {
      const child = getChildBefore(this.end);
      if (!child || !canHoldCaret(child)) break;
      this.setEndAtLast(child);
    }
    return this;
  }

  txtToElmBoundary(): this {
    // Read before the start moves, after which a caret would look like a range.
    const { collapsed } = this;
    this.start = toElementBoundary(this.start);
    this.end = collapsed ? this.start : toElementBoundary(this.end);
    return this;
  }

  /**
   * Drops elements that the range only touches. A start at offset 3 of `one` in a `b` goes behind
   * the text, then behind the `b`. The body is the limit, so neither end leaves the editor.
   */
  adjustmentBoundary(): this {
    while (!this.collapsed && this.startContainer !== this.body && isAtEnd(this.start)) {
      this.setStartAfter(this.startContainer);
    }
    while (!this.collapsed && this.endContainer !== this.body && this.endOffset === 0) {
      this.setEndBefore(this.endContainer);
    }
    return this;
  }

  enlarge(toBlock?: boolean | 0 | 1): this {
    this.start = toBlock ? findBlockStart(this.start, this.body) : leaveInlineStart(this.start);
    this.end = toBlock ? findBlockEnd(this.end, this.body) : leaveInlineEnd(this.end);
    return this;
  }

  createBookmark(serialize?: boolean | 0 | 1): RangeBookmark {
    const { collapsed } = this;
    const id = generator.id();
    const start = this.createMarker(`_zuv_bookmark_start_${id}`);
    const end = collapsed ? null : this.createMarker(`_zuv_bookmark_end_${id}`);
    // The end first: inserting there moves nothing before it.
    if (end) this.cloneRange().collapse().insertNode(end);
    this.cloneRange().collapse(true).insertNode(start);
    // Set anew, since the markers may have split the text in which the range began or ended.
    this.start = after(start);
    this.end = end ? before(end) : this.start;
    // Ids outlive a rewrite of the HTML, where references to the elements would be lost.
    return serialize ? { id: true, start: start.id, end: end?.id ?? null } : { start, end };
  }

  moveToBookmark(bookmark: RangeBookmark): this {
    const start = bookmark.id ? this.document.getElementById(bookmark.start) : bookmark.start;
    const end =
      bookmark.id && bookmark.end ? this.document.getElementById(bookmark.end) : bookmark.end;
    if (start?.parentNode) {
      // The marker's index fits the node that moves up into its place. The end marker is measured
      // only after this removal, or its offset could be one too high.
      this.start = before(start);
      this.end = this.start;
      start.remove();
    }
    if (typeof end === 'object' && end?.parentNode) {
      this.end = before(end);
      end.remove();
    }
    return this;
  }

  createAddress(ignoreEnd?: boolean | 0 | 1, ignoreFill?: boolean | 0 | 1): RangeAddress {
    const startAddress = toAddress(this.start, this.body, !!ignoreFill);
    // `moveToAddress` reads an address without an end as a caret.
    if (ignoreEnd || this.collapsed) return { startAddress };
    return { startAddress, endAddress: toAddress(this.end, this.body, !!ignoreFill) };
  }

  moveToAddress({ startAddress, endAddress }: RangeAddress, ignoreEnd?: boolean | 0 | 1): this {
    this.start = fromAddress(startAddress, this.body);
    this.end = endAddress && !ignoreEnd ? fromAddress(endAddress, this.body) : this.start;
    return this;
  }

  /**
   * Finds the element that is exactly what the range covers. From behind `one` to before `two`,
   * with an image between them, the ends become offsets 1 and 2 of the paragraph, so they enclose
   * one node. The clone keeps this range where it is.
   */
  getClosedNode(): HTMLElement | null {
    if (this.collapsed) return null;
    const { start, end } = this.cloneRange().txtToElmBoundary();
    const node = getChildAt(start);
    const isOnlyNode = start.container === end.container && end.offset === start.offset + 1;
    return isOnlyNode && node && isElement(node) ? node : null;
  }

  /**
   * Goes in document order from the node at the start up to the one behind the end. Texts at the
   * ends count even if covered in part, while elements that contain the end's container are left
   * out.
   */
  traversal(visit: (node: Node) => void, test: (node: Node) => boolean = () => true): this {
    const { startContainer, endContainer } = this;
    const first =
      getChildAt(this.start) ??
      (isText(startContainer) ? startContainer : findNodeBehind(startContainer, this.body));
    const end = getChildAt(this.end) ?? findNodeBehind(endContainer, this.body);
    const walker = this.document.createTreeWalker(this.body);
    if (first) walker.currentNode = first;
    const nodes: Node[] = [];
    for (let node = first; node && node !== end; node = walker.nextNode() ?? undefined) {
      const reachesOut = isElement(node) && node.contains(endContainer);
      if (!reachesOut && test(node)) nodes.push(node);
    }
    // Visited only after the walk, so `visit` may move or remove nodes without leading the walker
    // astray.
    nodes.forEach(visit);
    return this;
  }

  applyInlineStyle(tagName: string, attributes?: Record<string, string>): this {
    applyInlineStyle(this, tagName, attributes);
    return this;
  }

  removeInlineStyle(tagNames: string | readonly string[]): this {
    removeInlineStyle(this, tagNames);
    return this;
  }

  /**
   * Measured from the viewport of the range's own document, without scrolling added.
   */
  getOffset(): { left: number; top: number } {
    const range = this.toNative();
    // A caret in an empty line has no rectangle.
    const [rect] = range.getClientRects();
    const { startContainer } = this;
    // Neither has an empty text.
    const element = [getChildAt(this.start), startContainer, startContainer.parentElement].find(
      (node): node is HTMLElement => !!node && isElement(node),
    );
    const { left, top } = rect ?? (element ?? this.body).getBoundingClientRect();
    return { left, top };
  }

  private adopt(range: Range): this {
    this.start = { container: range.startContainer, offset: range.startOffset };
    this.end = { container: range.endContainer, offset: range.endOffset };
    return this;
  }

  private createMarker(id: string): HTMLElement {
    const marker = this.document.createElement('span');
    marker.id = id;
    marker.className = 'zuv_bookmark';
    marker.style.display = 'none';
    return marker;
  }
}

/**
 * An element with no entry in `dtd`, or an empty one, can't be entered.
 */
function canHoldCaret(node: Node): boolean {
  return isElement(node) && !!dtd[node.tagName] && Object.keys(dtd[node.tagName] ?? {}).length > 0;
}

/** At the edge of a text, the place beside the text. */
function toElementBoundary(place: Boundary): Boundary {
  const { container, offset } = place;
  if (!isText(container)) return place;
  if (offset === 0) return before(container);
  return isAtEnd(place) ? after(container) : place;
}

/**
 * From the start of a text in an `i` in a `b`, climbs to before the `b`, provided nothing precedes
 * the `i` there.
 */
function leaveInlineStart(start: Boundary): Boundary {
  let place = toElementBoundary(start);
  while (place.offset === 0 && isInline(place.container)) place = before(place.container);
  return place;
}

function leaveInlineEnd(end: Boundary): Boundary {
  let place = toElementBoundary(end);
  while (isAtEnd(place) && isInline(place.container)) place = after(place.container);
  return place;
}

function isInline(node: Node): boolean {
  return isElement(node) && !!dtd.$inline[node.tagName];
}

/** The nearest block, unless a marker beside it would be out of place, as between table cells. */
function findEnclosingBlock({ container }: Boundary, body: Node): Node {
  // The page around the editor can have blocks too; one outside the body doesn't count.
  const block = domHelper.findParent(container, domHelper.isBlockElm, true);
  return block && body.contains(block) ? block : body;
}

/**
 * A marker is a `span`, so the block's parent has to accept one. A table row doesn't, so for a
 * cell the callers use its inner edges.
 */
function canHaveNeighbours(block: Node, body: Node): boolean {
  const { parentNode } = block;
  return block !== body && !!parentNode && isElement(parentNode) && !!dtd[parentNode.tagName]?.span;
}

function findBlockStart(start: Boundary, body: Node): Boundary {
  const block = findEnclosingBlock(start, body);
  if (canHaveNeighbours(block, body)) return before(block);
  if (block !== body) return { container: block, offset: 0 };
  // Loose text in the body reaches back to the previous block.
  let node = findChildOf(body, start.container) ?? getChildAt(start);
  // With no node at the start, or a block right there, there is no loose text to cover.
  if (!node || domHelper.isBlockElm(node)) return start;
  while (node.previousSibling && !domHelper.isBlockElm(node.previousSibling)) {
    node = node.previousSibling;
  }
  return before(node);
}

function findBlockEnd(end: Boundary, body: Node): Boundary {
  const block = findEnclosingBlock(end, body);
  if (canHaveNeighbours(block, body)) return after(block);
  if (block !== body) return { container: block, offset: getLength(block) };
  // Looks before the boundary rather than behind it, since that is the last node covered.
  let node = findChildOf(body, end.container) ?? getChildBefore(end);
  if (!node || domHelper.isBlockElm(node)) return end;
  while (node.nextSibling && !domHelper.isBlockElm(node.nextSibling)) node = node.nextSibling;
  return after(node);
}

/**
 * Gives undefined for the parent itself, as for nodes outside it; the callers then use the child
 * beside the boundary.
 */
function findChildOf(parent: Node, descendant: Node): Node | undefined {
  let node: Node | null = descendant;
  while (node && node.parentNode !== parent) node = node.parentNode;
  return node ?? undefined;
}

/** The next node in the text that isn't in the given one. */
function findNodeBehind(start: Node, body: HTMLElement): Node | undefined {
  // Climbs until an ancestor has a next sibling, and stops at the body so that nothing outside the
  // editor is found.
  for (let node: Node | null = start; node && node !== body; node = node.parentNode) {
    if (node.nextSibling) return node.nextSibling;
  }
  return undefined;
}
