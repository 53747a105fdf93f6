/*
 * Implements the immutable tree that content is stored in: elements with ordered children, their
 * block and inline kinds, and the reading of nodes from JSON. An edit takes a path, rebuilds the
 * elements along it and shares the other nodes with the old root, which stays usable. Lookups by
 * key first turn the key into a path and then use the lookup by path. The table behind them is
 * made on the first such lookup, and edits hand it from the old root to the new one, so that it
 * need not be rebuilt after each change.
 */
import { NodeNotFoundError, PathNotFoundError } from './errors.ts';
import {
  type Data,
  deepFreeze,
  describe,
  ImmutableRecord,
  isPlainObject,
  type JsonOptions,
} from './ImmutableRecord.ts';
import { type ChildrenChange, KeyPlaces } from './KeyPlaces.ts';
import { keyUtils } from './keyUtils.ts';
import { type NodePath, Path } from './Path.ts';
import { getAt, type List, setAt, splice, toArray, toList } from './PersistentList.ts';
import { Text } from './Text.ts';

export type Node = Element | Text;

export interface ElementFields {
  key: string;
  type: string;
  data: Data;
  nodes: readonly Node[];
}

/**
 * Children in their stored form, so that copies made by `merge` can reuse the list. A plain array
 * is accepted as well, which is what `completeFields` supplies.
 */
export type StoredFields = Omit<ElementFields, 'nodes'> & { nodes: List<Node> };

/** Where a node hangs: the key of its parent, and its index there. */
export type Edge = readonly [parentKey: string, index: number];

export type KeysToEdgesTable = ReadonlyMap<string, Edge>;

const isNode = (value: unknown): value is Node => Element.isElement(value) || Text.isText(value);

const assertIsNode = NodeNotFoundError.createAssertNotFoundError('node', isNode);
/**
 * The arrow function delays the use of `Element`: the class is declared further down and cannot be
 * read yet while this line runs.
 */
const assertIsElement = NodeNotFoundError.createAssertNotFoundError('element', (value) =>
  Element.isElement(value),
);
const assertIsText = NodeNotFoundError.createAssertNotFoundError('text', Text.isText);

/**
 * A node with children. Points and selections name nodes by key, operations by path; both are
 * relative to the element that is asked.
 */
export abstract class Element extends ImmutableRecord<ElementFields> {
  readonly key: string;
  readonly type: string;
  readonly data: Data;
  readonly children: List<Node>;
  /**
   * Both tables are caches in private fields, which stay writable after `Object.freeze`. That is
   * how a frozen element can fill them on demand and how an edit can set them on a finished root.
   */
  #places: KeyPlaces | undefined;
  #keysToEdges: KeysToEdgesTable | undefined;

  /**
   * Data that is already frozen is shared, so new versions do not copy it; other data is copied
   * first, which leaves the caller's own object open to change. The subclasses call `freeze` after
   * this constructor, once all fields are set.
   */
  constructor({ key, type, data, nodes }: StoredFields) {
    super();
    this.key = key;
    this.type = type;
    this.data = Object.isFrozen(data) ? data : deepFreeze({ ...data });
    this.children = toList(nodes);
  }

  get nodes(): readonly Node[] {
    return toArray(this.children);
  }

  /** For single children of an element that may have thousands. */
  getChild(index: number): Node | undefined {
    return getAt(this.children, index);
  }

  /** Names the fields: a long document has tens of thousands of elements. */
  protected override freeze(): void {
    // Its members are frozen since they were made.
    Object.freeze(this.children);
    Object.freeze(this);
  }

  /**
   * Goes through the constructor of the actual class, so a block stays a block. The key is kept
   * unless `fields` names another, and the copy starts without key tables.
   */
  override merge(fields: Partial<StoredFields>): this {
    const Kind = this.constructor as new (fields: StoredFields) => this;
    const { key, type, data, children } = this;
    return new Kind({ key, type, data, nodes: children, ...fields });
  }

  /** Cheaper than `merge`: each operation needs it for all elements around its place. */
  withChildren(nodes: List<Node>): this {
    const Kind = this.constructor as new (fields: StoredFields) => this;
    const { key, type, data } = this;
    return new Kind({ key, type, data, nodes });
  }

  static isElement(value: unknown): value is Element {
    return value instanceof Element;
  }

  get isText(): false {
    return false;
  }

  get isElement(): true {
    return true;
  }

  get isBlock(): boolean {
    return false;
  }

  get isInline(): boolean {
    return false;
  }

  /**
   * Joins the text of all descendants with nothing between them, not even between blocks. It is
   * put together again on each read.
   */
  get text(): string {
    return this.nodes.map((node) => node.text).join('');
  }

  toSubType(): this {
    return this;
  }

  /**
   * Changes the key of this element only; its descendants keep theirs.
   */
  regenerateKey(): this {
    return this.set('key', keyUtils.create());
  }

  abstract toJSON(options?: JsonOptions): object;

  protected nodesToJSON(options?: JsonOptions): object[] {
    return this.nodes.map((node) => node.toJSON(options));
  }

  // Lookups by path

  getNodeByPath(path: NodePath | null | undefined): Node | undefined {
    if (!path) return undefined;
    let node: Node | undefined = this;
    for (let depth = 0; depth < path.length; depth += 1) {
      // A place within a text names the text.
      if (node instanceof Text) return depth === path.length - 1 ? node : undefined;
      node = node?.getChild(path[depth] ?? -1);
      if (!node) return undefined;
    }
    return node;
  }

  assertNodeByPath(path: NodePath): Node {
    return assertIsNode(this.getNodeByPath(path), 'Element.assertNodeByPath', path);
  }

  assertElementByPath(path: NodePath): Element {
    return assertIsElement(this.getNodeByPath(path), 'Element.assertElementByPath', path);
  }

  assertTextByPath(path: NodePath): Text {
    return assertIsText(this.getNodeByPath(path), 'Element.assertTextByPath', path);
  }

  /**
   * The empty path means this element, which has no parent here. A parent that turns out to be a
   * text is no answer either.
   */
  getParentByPath(path: NodePath): Element | undefined {
    const parent = path.length > 0 ? this.getNodeByPath(Path.parent(path)) : undefined;
    return parent instanceof Element ? parent : undefined;
  }

  getPreviousSiblingByPath(path: NodePath): Node | undefined {
    return this.getParentByPath(path)?.getChild((path.at(-1) ?? 0) - 1);
  }

  getNextSiblingByPath(path: NodePath): Node | undefined {
    return this.getParentByPath(path)?.getChild((path.at(-1) ?? 0) + 1);
  }

  /** The node that ends right before this one: the previous sibling, or the last leaf before. */
  getPreviousNodeByPath(path: NodePath): Node | undefined {
    return this.#getAdjacentNode(path, -1);
  }

  getNextNodeByPath(path: NodePath): Node | undefined {
    return this.#getAdjacentNode(path, 1);
  }

  getPreviousTextByPath(path: NodePath): Text | undefined {
    return this.#getAdjacentText(path, -1);
  }

  getNextTextByPath(path: NodePath): Text | undefined {
    return this.#getAdjacentText(path, 1);
  }

  /** The top element first. */
  getAncestorsByPath(path: NodePath | null | undefined): Element[] {
    if (!path || !this.getNodeByPath(path)) return [];
    const ancestors: Element[] = [];
    let node: Node | undefined = this;
    for (const index of path) {
      // A path may end with a place inside a text. The walk stops at the text, so such a path has
      // the same ancestors as the text itself.
      if (!(node instanceof Element)) break;
      ancestors.push(node);
      node = node.getChild(index);
    }
    return ancestors;
  }

  getClosestByPath(
    path: NodePath | null | undefined,
    predicate: (node: Element, index: number, ancestors: Element[]) => boolean,
  ): Element | undefined {
    // Without the first entry, this element is never offered to the predicate. The index and the
    // list that the predicate receives belong to the reversed order, so index 0 is the direct
    // parent.
    return this.getAncestorsByPath(path).slice(1).reverse().find(predicate);
  }

  getFurthsestByPath(
    path: NodePath | null | undefined,
    predicate: (node: Element, index: number) => boolean,
  ): Element | undefined {
    // Here the index equals the depth: 1 is a child of this element. Index 0, the element itself,
    // is left out.
    return this.getAncestorsByPath(path).find((node, index) => index > 0 && predicate(node, index));
  }

  getFurthestOnlyChildAncestorByPath(path: NodePath | null | undefined): Element | undefined {
    // The test is on the ancestor's own children: the outermost ancestor that holds exactly one
    // node is found, even if ancestors further down hold more.
    return this.getFurthsestByPath(path, ({ nodes }) => nodes.length === 1);
  }

  // Lookups by key

  getKeysToEdgesTable(): KeysToEdgesTable {
    // An edge names only the parent and the index there, nothing above. The entries of a child's
    // table can therefore be copied unchanged, and each element on the way caches its own table.
    // The element's own key is not in it.
    if (this.#keysToEdges) return this.#keysToEdges;
    const table = new Map<string, Edge>();
    for (const [index, child] of this.nodes.entries()) {
      table.set(child.key, [this.key, index]);
      if (child instanceof Element) {
        for (const [key, edge] of child.getKeysToEdgesTable()) table.set(key, edge);
      }
    }
    this.#keysToEdges = table;
    return table;
  }

  getPath(key: string): NodePath | null {
    if (key === this.key) return [];
    this.#places ??= new KeyPlaces(this);
    const path = this.#places.find(this, key);
    // A path that was found is taken no matter which version owns the table. A miss counts only if
    // this element is the owner, since the table may have moved on to another version; otherwise a
    // new table is built for this element and asked once more.
    if (path || this.#places.isOwnedBy(this)) return path;
    this.#places = new KeyPlaces(this);
    return this.#places.find(this, key);
  }

  assertPath(key: string): NodePath {
    const path = this.getPath(key);
    if (!path) throw new PathNotFoundError(key);
    return path;
  }

  getNode(key: string): Node | undefined {
    return this.getNodeByPath(this.getPath(key));
  }

  hasNode(key: string): boolean {
    return this.getPath(key) !== null;
  }

  assertNode(key: string): Node {
    return assertIsNode(this.getNode(key), 'Element.assertNode', key);
  }

  assertElement(key: string): Element {
    return assertIsElement(this.getNode(key), 'Element.assertElement', key);
  }

  getParent(key: string): Element | undefined {
    // An unknown key is treated like the empty path, so the result is undefined and not an error.
    // The sibling and text lookups by key do the same.
    return this.getParentByPath(this.getPath(key) ?? []);
  }

  assertParent(key: string): Element {
    return assertIsElement(this.getParent(key), 'Element.assertParent', key);
  }

  getPreviousSibling(key: string): Node | undefined {
    return this.getPreviousSiblingByPath(this.getPath(key) ?? []);
  }

  getNextSibling(key: string): Node | undefined {
    return this.getNextSiblingByPath(this.getPath(key) ?? []);
  }

  getAncestors(key: string): Element[] {
    return this.getAncestorsByPath(this.getPath(key));
  }

  getClosest(
    key: string,
    predicate: (node: Element, index: number, ancestors: Element[]) => boolean,
  ): Element | undefined {
    return this.getClosestByPath(this.getPath(key), predicate);
  }

  getClosestBlock(key: string): Block | undefined {
    const closest = this.getClosest(key, Block.isBlock);
    return Block.isBlock(closest) ? closest : undefined;
  }

  getClosestInline(key: string): Inline | undefined {
    const closest = this.getClosest(key, Inline.isInline);
    return Inline.isInline(closest) ? closest : undefined;
  }

  getFurthsest(
    key: string,
    predicate: (node: Element, index: number) => boolean,
  ): Element | undefined {
    return this.getFurthsestByPath(this.getPath(key), predicate);
  }

  getFurthsestBlock(key: string): Element | undefined {
    return this.getFurthsest(key, Block.isBlock);
  }

  getFurthsestInline(key: string): Element | undefined {
    return this.getFurthsest(key, Inline.isInline);
  }

  /** The child that is or contains the node. */
  getFurthestAncestor(key: string): Node | undefined {
    // The first index of the path is the place of that child. The element's own key and unknown
    // keys have none and give undefined.
    const [index] = this.getPath(key) ?? [];
    return index === undefined ? undefined : this.getChild(index);
  }

  getFurthestOnlyChildAncestor(key: string): Element | undefined {
    return this.getFurthestOnlyChildAncestorByPath(this.getPath(key));
  }

  /**
   * Goes down to the deepest first node. An empty element ends the walk and is returned itself, so
   * the result need not be a text.
   */
  getFirstNode(): Node {
    const first = this.getChild(0);
    return first instanceof Element ? first.getFirstNode() : (first ?? this);
  }

  getLastNode(): Node {
    const last = this.getChild(this.children.length - 1);
    return last instanceof Element ? last.getLastNode() : (last ?? this);
  }

  /**
   * Children without any text are passed over, unlike in `getFirstNode`, which stops at an empty
   * element.
   */
  getFirstText(): Text | undefined {
    for (let index = 0; index < this.children.length; index += 1) {
      const text = this.getChild(index)?.getFirstText();
      if (text) return text;
    }
    return undefined;
  }

  getLastText(): Text | undefined {
    for (let index = this.children.length - 1; index >= 0; index -= 1) {
      const text = this.getChild(index)?.getLastText();
      if (text) return text;
    }
    return undefined;
  }

  getPreviousText(key: string): Text | undefined {
    return this.getPreviousTextByPath(this.getPath(key) ?? []);
  }

  getNextText(key: string): Text | undefined {
    return this.getNextTextByPath(this.getPath(key) ?? []);
  }

  getTexts(): Text[] {
    return this.filterDescendants(Text.isText);
  }

  /** The blocks without blocks inside. */
  getBlocks(): Block[] {
    return this.filterDescendants(Block.isBlock).filter(({ nodes }) => !nodes.some(Block.isBlock));
  }

  /** How many characters stand before the node. */
  getOffset(key: string): number {
    // Throws for an unknown key, which would otherwise count as offset 0, like the element itself.
    this.assertNode(key);
    const path = this.getPath(key) ?? [];
    let offset = 0;
    let node: Node | undefined = this;
    for (const index of path) {
      if (!(node instanceof Element)) break;
      // Adds up the siblings in front on each level. For the node at [1, 1], with 5 characters in
      // child 0 and 3 in [1, 0], the offset is 8.
      for (const child of node.nodes.slice(0, index)) offset += child.text.length;
      node = node.nodes[index];
    }
    return offset;
  }

  /** Both ends included; nothing if the end comes first. */
  getTextsBetweenPositions(startKey: string, endKey: string): Text[] {
    const start = this.getNode(startKey);
    const end = this.getNode(endKey);
    // Only texts count as ends. Equal keys are answered before the end is checked, without a walk
    // through the tree.
    if (!(start instanceof Text)) return [];
    if (startKey === endKey) return [start];
    if (!(end instanceof Text)) return [];
    const [startPath, endPath] = [this.assertPath(startKey), this.assertPath(endKey)];
    if (Path.isAfter(startPath, endPath)) return [];
    const texts: Text[] = [];
    collectTextsBetween(this, startPath, endPath, texts);
    return texts;
  }

  getPreviousBlock(key: string): Block | undefined {
    // Steps over texts: from the first text of the block to the text before it, and from there to
    // its closest block. Blocks without any text are therefore never returned. For a container
    // block, the search starts outside all of its content.
    const text = this.#getOwnBlock(key)?.getFirstText();
    const previous = text && this.getPreviousText(text.key);
    return previous && this.getClosestBlock(previous.key);
  }

  getNextBlock(key: string): Block | undefined {
    const text = this.#getOwnBlock(key)?.getLastText();
    const next = text && this.getNextText(text.key);
    return next && this.getClosestBlock(next.key);
  }

  // Walks, a parent before its children

  forEachDescendant(fn: (node: Node) => void): void {
    for (const node of this.nodes) {
      fn(node);
      if (node instanceof Element) node.forEachDescendant(fn);
    }
  }

  filterDescendants<Wanted extends Node>(predicate: (node: Node) => node is Wanted): Wanted[];
  filterDescendants(predicate: (node: Node) => boolean): Node[];
  filterDescendants(predicate: (node: Node) => boolean): Node[] {
    const found: Node[] = [];
    this.forEachDescendant((node) => {
      if (predicate(node)) found.push(node);
    });
    return found;
  }

  /**
   * Stops at the first match, whereas `filterDescendants` visits the whole tree.
   */
  findDescendant(predicate: (node: Node) => boolean): Node | undefined {
    for (const node of this.nodes) {
      if (predicate(node)) return node;
      const found = node instanceof Element ? node.findDescendant(predicate) : undefined;
      if (found) return found;
    }
    return undefined;
  }

  /**
   * The walk goes on below what `fn` returned, not below the old node, so `fn` also sees the
   * children of a replacement. If no child changed, the same element is returned, and callers can
   * detect that by identity.
   */
  mapDescendants(fn: (node: Node) => Node): this {
    const nodes = this.nodes.map((node) => {
      const mapped = fn(node);
      return mapped instanceof Element ? mapped.mapDescendants(fn) : mapped;
    });
    const isSame = nodes.every((node, index) => node === this.nodes[index]);
    return isSame ? this : this.set('nodes', nodes);
  }

  // Edits, each of which returns the new root

  /**
   * `noSpacialEffect` promises that the replacement changes no key and no place below it, so that
   * the tables of keys stay valid.
   */
  replaceNode(path: NodePath, node: Node, noSpacialEffect = false): this {
    const old = assertIsNode(this.getNodeByPath(path), 'Element.replaceNode', path);
    const root = replaceNodeIn(this, path, node) as this;
    // Characters and marks move no node.
    const keepsPlaces = noSpacialEffect || (node instanceof Text && node.key === old.key);
    // Neither table names anything that changed, so the new root can take over both.
    if (keepsPlaces) {
      root.#keysToEdges = this.#keysToEdges;
      this.#passPlaces(root);
    } else if (path.length > 0) {
      // Only the table of places learns about the change; the table of edges is built again when
      // asked for. With an empty path the replacement becomes the root, and nothing is passed on.
      const parentKey = this.getParentByPath(path)?.key ?? this.key;
      const index = path.at(-1) ?? 0;
      this.#passPlaces(root, { parentKey, index, removed: [old], added: [node] });
    }
    return root;
  }

  /**
   * Only the parent has to exist; nothing needs to be at the path yet.
   */
  insertNode(path: NodePath, node: Node): this {
    return this.#spliceChildren('Element.insertNode', path, 0, [node]);
  }

  /** Inserts siblings, the first one at the path. */
  insertNodes(path: NodePath, nodes: readonly Node[]): this {
    return this.#spliceChildren('Element.insertNodes', path, 0, nodes);
  }

  removeNode(path: NodePath): this {
    // The empty path fails the assertion, because the root cannot be removed from itself.
    assertIsNode(path.length > 0 && this.getNodeByPath(path), 'Element.removeNode', path);
    return this.#spliceChildren('Element.removeNode', path, 1, []);
  }

  /** Joins a node onto the end of its previous sibling. */
  mergeNode(path: NodePath): this {
    const node = assertIsNode(this.getNodeByPath(path), 'Element.mergeNode', path);
    const index = path.at(-1) ?? 0;
    // The empty path ends up here as well, since its index falls back to 0.
    if (index === 0) {
      throw new Error(
        `Unable to merge node because it has no previous sibling: ${describe(node.toJSON())}`,
      );
    }
    const previous = assertIsNode(
      this.getPreviousSiblingByPath(path),
      'Element.mergeNode',
      Path.decrement(path),
    );
    // Blocks, inlines and texts join only with their own kind. Type and data are not compared: two
    // blocks of different types can be merged.
    if (previous.constructor !== node.constructor) {
      throw new Error(
        `Unable to merge two different kinds of nodes: ${describe(previous.toJSON())} and ${describe(node.toJSON())}`,
      );
    }
    // For elements, the previous sibling keeps its key, type and data and takes over the children
    // of the other, whose key disappears from the tree.
    const joined =
      previous instanceof Text
        ? previous.mergeText(node as Text)
        : previous.set('nodes', [...previous.nodes, ...(node as Element).nodes]);
    // Replaces both siblings at once: merging [0, 2] swaps children 1 and 2 of [0] for the joined
    // node at index 1.
    return this.#spliceChildren('Element.mergeNode', Path.decrement(path), 2, [joined]);
  }

  /** `position` is an offset in a text and an index in an element. */
  splitNode(
    path: NodePath,
    position: number,
    properties?: Partial<Pick<ElementFields, 'type' | 'data'>>,
  ): this {
    const node = assertIsNode(this.getNodeByPath(path), 'Element.splitNode', path);
    const parts = node instanceof Text ? node.splitText(position) : splitElement(node, position);
    const [first, second] = parts;
    // The properties go to the second part only, and a text ignores them.
    const changed = properties && second instanceof Element ? second.merge(properties) : second;
    return this.#spliceChildren('Element.splitNode', path, 1, [first, changed]);
  }

  /** Between siblings, the new place is counted without the moved node. */
  moveNode(path: NodePath, newPath: NodePath): this {
    const node = assertIsNode(
      path.length > 0 && this.getNodeByPath(path),
      'Element.moveNode',
      path,
    );
    // What is inside the node leaves with it.
    const parent = !Path.isAncestor(path, newPath) && this.getParentByPath(newPath);
    assertIsElement(parent, 'Element.moveNode', path);
    // Taking the node out first shifts its later siblings: once [0] is gone, what stood at [1]
    // stands at [0]. The new path has to be translated to that state before the node is inserted.
    // A target inside the node itself has already failed the assertion.
    return this.removeNode(path).insertNode(Path.getMoveTarget(path, newPath), node);
  }

  /** Replaces siblings from the path on. */
  #spliceChildren(method: string, path: NodePath, count: number, added: readonly Node[]): this {
    // `method` names the public edit in the error. The empty path has no parent and fails here.
    const parent = assertIsElement(this.getParentByPath(path), method, path);
    const index = path.at(-1) ?? 0;
    const removed: Node[] = [];
    // The old nodes are collected from the unchanged parent, as the table of places needs them to
    // drop their keys.
    for (let place = index; place < index + count; place += 1) {
      const node = parent.getChild(place);
      if (node) removed.push(node);
    }
    const nodes = splice(parent.children, index, count, added);
    const root = replaceNodeIn(this, Path.parent(path), parent.withChildren(nodes)) as this;
    this.#passPlaces(root, {
      parentKey: parent.key,
      index,
      removed,
      added,
    });
    return root;
  }

  #passPlaces(root: Element, change?: ChildrenChange): void {
    const places = this.#places;
    // Without a table there is nothing to pass, and the new root makes its own on its first
    // lookup. A root with another key is a different element, so it does not get this table.
    if (!places || root.key !== this.key) return;
    // Another version has the table, and this one only reads it.
    if (places.isOwnedBy(this)) places.moveTo(root, change);
    root.#places = places;
  }

  /** A copy that reads this element's table of keys, which stays with this element. */
  copyForView(): this {
    // `merge` gives the copy no table, so it is set here, if there is one. Edits of the copy then
    // find that it is not the owner and leave the table where it is.
    const copy = this.merge({});
    copy.#places = this.#places;
    return copy;
  }

  #getOwnBlock(key: string): Block | undefined {
    const node = this.getNode(key);
    return Block.isBlock(node) ? node : this.getClosestBlock(key);
  }

  #getAdjacentNode(path: NodePath, step: 1 | -1): Node | undefined {
    // Climbs until some level has a sibling in the wanted direction. On the node's own level the
    // sibling is returned whole; further up, it is the nearest leaf in it. From [0, 1] with
    // nothing at [0, 2], the next node is the first leaf of [1].
    for (let depth = path.length; depth > 0; depth -= 1) {
      const parent = this.getParentByPath(path.slice(0, depth));
      const sibling = parent?.getChild((path[depth - 1] ?? 0) + step);
      if (!sibling) continue;
      if (depth === path.length || sibling instanceof Text) return sibling;
      return step < 0 ? sibling.getLastNode() : sibling.getFirstNode();
    }
    return undefined;
  }

  #getAdjacentText(path: NodePath, step: 1 | -1): Text | undefined {
    let current: NodePath | null = path;
    while (current) {
      const node = this.#getAdjacentNode(current, step);
      const text = step < 0 ? node?.getLastText() : node?.getFirstText();
      if (text || !node) return text;
      // The neighbour held no text, as an empty element does, so the search goes on from there
      // until a text or the end of the tree is reached.
      current = this.getPath(node.key);
    }
    return undefined;
  }
}

export type BlockLike = Block | string | Partial<ElementFields>;

export class Block extends Element {
  static readonly DEFAULT_TYPE = 'paragraph';

  constructor(fields: StoredFields) {
    super(fields);
    this.freeze();
  }

  /**
   * A string stands for the type. A block that already exists is returned as it is, with its key.
   */
  static create(properties: BlockLike = {}): Block {
    if (properties instanceof Block) return properties;
    const fields = typeof properties === 'string' ? { type: properties } : properties;
    return new Block(completeFields(fields, Block.DEFAULT_TYPE));
  }

  static createDefaultBlock(properties: Partial<ElementFields> = {}): Block {
    // The properties come last, so `nodes` given by the caller replaces the empty text.
    return Block.create({ nodes: [Text.create()], ...properties });
  }

  /**
   * `this: void` allows the function to be passed on its own, as `getClosestBlock` does.
   */
  static isBlock(this: void, value: unknown): value is Block {
    return value instanceof Block;
  }

  override get isBlock(): boolean {
    return true;
  }

  toJSON(options: JsonOptions = {}) {
    return elementToJSON('block', this, this.nodesToJSON(options), options);
  }
}

export class Inline extends Element {
  constructor(fields: StoredFields) {
    super(fields);
    this.freeze();
  }

  static create(properties: Inline | string | Partial<ElementFields>): Inline {
    if (properties instanceof Inline) return properties;
    const fields = typeof properties === 'string' ? { type: properties } : properties;
    return new Inline(completeFields(fields, ''));
  }

  static isInline(this: void, value: unknown): value is Inline {
    return value instanceof Inline;
  }

  override get isInline(): boolean {
    return true;
  }

  toJSON(options: JsonOptions = {}) {
    return elementToJSON('inline', this, this.nodesToJSON(options), options);
  }
}

/**
 * Texts and missing nodes count as 0.
 */
export const countChildren = (node: Node | undefined) =>
  node instanceof Element ? node.nodes.length : 0;

/** Reads a block, an inline or a text by its `klass`. */
export function nodeFromJSON(json: unknown): Node {
  if (isNode(json)) return json;
  if (!isPlainObject(json)) throw new Error(`This is no node: ${describe(json)}`);
  const { klass, key, type, data, nodes } = json;
  // Without a `klass`, the presence of `leaves` marks a text. Of the rest, only "inline" makes an
  // inline; any other value, or none, makes a block.
  if (klass === 'text' || (klass === undefined && 'leaves' in json)) return Text.create(json);
  const fields = {
    ...(typeof key === 'string' && { key }),
    ...(typeof type === 'string' && { type }),
    data: isPlainObject(data) ? data : {},
    nodes: Array.isArray(nodes) ? nodes.map(nodeFromJSON) : [],
  };
  return klass === 'inline' ? Inline.create(fields) : Block.create(fields);
}

/**
 * Shared defaults. As `noData` is frozen, the constructor of `Element` keeps it without copying.
 */
const noData: Data = Object.freeze({});
const noNodes: readonly Node[] = Object.freeze([]);

/**
 * Defaults replace only fields that are undefined. A given key is reported to `keyUtils.reserve`,
 * a missing one comes from `keyUtils.create`.
 */
function completeFields(fields: Partial<ElementFields>, defaultType: string): ElementFields {
  const { key, type = defaultType, data = noData, nodes = noNodes } = fields;
  if (key !== undefined) keyUtils.reserve(key);
  return { key: key ?? keyUtils.create(), type, data, nodes };
}

function elementToJSON<Klass extends string>(
  klass: Klass,
  { key, type, data }: Element,
  nodes: object[],
  { preserveKeys }: JsonOptions,
) {
  return { klass, type, data: { ...data }, nodes, ...(preserveKeys && { key }) };
}

/**
 * The first part keeps the key and the second gets a new one, because a key may name only one node
 * in a tree. With 3 children and position 1, the parts hold 1 and 2 of them; position 0 leaves the
 * first part empty.
 */
function splitElement(node: Element, position: number): [Element, Element] {
  return [
    node.set('nodes', node.nodes.slice(0, position)),
    node.set('nodes', node.nodes.slice(position)).regenerateKey(),
  ];
}

/**
 * Recurses to the end of the path and builds new elements on the way back. For [2, 0], the element
 * at [2] and the root are new, with their keys unchanged, and their other children are shared.
 * Each step before the last must be an element.
 */
function replaceNodeIn(root: Element, path: NodePath, node: Node, depth = 0): Node {
  const index = path[depth];
  if (index === undefined) return node;
  const child =
    depth < path.length - 1
      ? replaceNodeIn(
          assertIsElement(root.getChild(index), 'Element.replaceNode', path),
          path,
          node,
          depth + 1,
        )
      : node;
  return root.withChildren(setAt(root.children, index, child));
}

function collectTextsBetween(
  element: Element,
  start: NodePath | undefined,
  end: NodePath | undefined,
  texts: Text[],
): void {
  // A missing path means no limit on that side, so the walk takes in everything from the first
  // child or up to the last.
  const first = start?.[0] ?? 0;
  const last = end?.[0] ?? element.nodes.length - 1;
  for (let index = first; index <= last; index += 1) {
    const node = element.nodes[index];
    if (node instanceof Text) texts.push(node);
    if (!(node instanceof Element)) continue;
    // Only the outermost children pass on the rest of a path. Between [0, 1] and [2, 0], child 0
    // is read from its child 1 on, child 1 in full, and child 2 up to its child 0.
    const from = index === first ? start?.slice(1) : undefined;
    const to = index === last ? end?.slice(1) : undefined;
    collectTextsBetween(node, from, to, texts);
  }
}
