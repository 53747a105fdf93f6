/*
 * Holds an editor's document together with everything that points into it, and turns one operation
 * into the next frozen state. Control enters at `applyOperation`, which picks a method by the
 * operation's type. Where an edit can displace points, that method builds the new document first,
 * remaps selections and decorations against it, and puts the document in last with `withDocument`.
 * Points name their node by key, so edits that leave keys and offsets alone skip the remapping.
 * Nothing is changed in place, and the helpers hand back the very object they got where nothing
 * changed.
 */
import isDeepEqual from 'fast-deep-equal';
import { Document } from './Document.ts';
import { Block, Element, type Inline, type Node } from './Element.ts';
import {
  type Data,
  deepFreeze,
  describe,
  ImmutableRecord,
  isPlainObject,
  type JsonOptions,
} from './ImmutableRecord.ts';
import type { Mark } from './Mark.ts';
import type { NodeProperties, Operation, OperationOf } from './Operation.ts';
import { Decoration, Injection } from './overlays.ts';
import { type NodePath, Path } from './Path.ts';
import { type AnyPoint, EdgePoint, isSamePoint, TextPoint } from './Point.ts';
import { type PointName, Selection } from './Selection.ts';
import { Text } from './Text.ts';
import { mergeUserProperties } from './userData.ts';

export interface ValueFields {
  document: Document;
  selection: Selection;
  /** Those of other users. */
  remoteSelections: readonly Selection[];
  injections: readonly Injection[];
  decorations: readonly Decoration[];
  /** The text of a running input-method composition. */
  composing: string;
  isFocused: boolean;
  data: Data;
}

/**
 * Each flag adds a section that `toJSON` leaves out by default.
 */
export interface ValueJsonOptions extends JsonOptions {
  preserveDecorations?: boolean;
  preserveSelections?: boolean;
  preserveInjections?: boolean;
}

/**
 * Gives the place of a point after an edit, or null when there is none left for it. An equal point
 * counts as no change.
 */
type PointMap = (point: AnyPoint) => AnyPoint | null;

/**
 * One shared frozen list, so that a field which is absent or no array reads as empty instead of
 * throwing.
 */
const noItems: readonly never[] = Object.freeze([]);
const toList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : noItems);

/** The whole state of an editor at one moment. Only operations change its document. */
export class Value extends ImmutableRecord<ValueFields> {
  readonly document: Document;
  readonly selection: Selection;
  readonly remoteSelections: readonly Selection[];
  readonly injections: readonly Injection[];
  readonly decorations: readonly Decoration[];
  readonly composing: string;
  readonly isFocused: boolean;
  readonly data: Data;

  /** `isFrozen` tells that all fields come from another value. */
  constructor(fields: ValueFields, isFrozen = false) {
    super();
    this.document = fields.document;
    this.selection = fields.selection;
    this.remoteSelections = fields.remoteSelections;
    this.injections = fields.injections;
    this.decorations = fields.decorations;
    this.composing = fields.composing;
    this.isFocused = fields.isFocused;
    // An object that isn't frozen is copied first, because `freeze` would otherwise freeze the
    // caller's own. The copy is shallow, so objects nested in it are still the caller's.
    this.data = Object.isFrozen(fields.data) ? fields.data : { ...fields.data };
    // Fields taken from an existing value have already been frozen in depth, so freezing the
    // record itself is enough then. This keeps `withDocument` cheap however many decorations there
    // are.
    if (isFrozen) Object.freeze(this);
    else this.freeze();
  }

  /** What the other fields hold is frozen since it was made. */
  protected override freeze(): void {
    deepFreeze(this.remoteSelections);
    deepFreeze(this.injections);
    deepFreeze(this.decorations);
    deepFreeze(this.data);
    Object.freeze(this);
  }

  /**
   * Takes a value, which comes back as it is, or a plain object with any of the fields; other
   * input throws. Absent fields get defaults, and some wrong types are replaced rather than
   * refused: a `composing` that is no string becomes empty, and `isFocused` is true only for
   * `true` itself, so 1 gives false.
   */
  static create(value: unknown = {}): Value {
    if (value instanceof Value) return value;
    if (!isPlainObject(value)) {
      throw new Error(
        `\`Value.create\` only accepts objects or values, but you passed it: ${describe(value)}`,
      );
    }
    // The document comes first, since the default selection is made from it.
    const document = Document.create(value.document ?? {});
    // `Selection.create` and its like go to `map` as bare functions, so they have to work without
    // `this` and put up with an index as second argument.
    return new Value({
      document,
      selection: value.selection
        ? Selection.create(value.selection)
        : Value.getDefaultSelection(document),
      remoteSelections: toList(value.remoteSelections).map(Selection.create),
      injections: toList(value.injections).map(Injection.create),
      decorations: toList(value.decorations).map(Decoration.create),
      composing: typeof value.composing === 'string' ? value.composing : '',
      isFocused: value.isFocused === true,
      data: isPlainObject(value.data) ? value.data : {},
    });
  }

  /**
   * Input that isn't a plain object goes straight to `create`: an existing value comes back, and
   * undefined gives an empty value.
   */
  static fromJSON(json: unknown): Value {
    if (!isPlainObject(json)) return Value.create(json);
    const { selection } = json;
    // The spread has to stand first so that the parsed parts replace the raw ones. A selection of
    // null makes `create` choose the default.
    return Value.create({
      ...json,
      document: Document.fromJSON(json.document ?? {}),
      selection: selection ? Selection.fromJSON(selection) : null,
      remoteSelections: toList(json.remoteSelections).map(Selection.fromJSON),
      injections: toList(json.injections).map(Injection.fromJSON),
      decorations: toList(json.decorations).map(Decoration.fromJSON),
    });
  }

  static isValue(value: unknown): value is Value {
    return value instanceof Value;
  }

  /**
   * The caret goes to offset 0 of the first node if that is a text. Otherwise there is no offset
   * to stand at, and the point takes the front edge of the document itself.
   */
  static getDefaultSelection(document: Document): Selection {
    const first = document.getFirstNode();
    const point =
      first instanceof Text
        ? new TextPoint({ key: first.key, offset: 0 })
        : new EdgePoint({ key: document.key, edge: 'before' });
    return Selection.at(point, { isDefault: true });
  }

  get isBlurred(): boolean {
    return !this.isFocused;
  }

  /** The text in which the selection starts. */
  get startText(): Text | undefined {
    // An edge point can name an element, which gives undefined here.
    const node = this.document.getNode(this.selection.getStart(this.document).key);
    return node instanceof Text ? node : undefined;
  }

  /** The inline around the selection's anchor. */
  get anchorInline(): Inline | undefined {
    return this.document.getClosestInline(this.selection.anchor.key);
  }

  /**
   * Without a type this is the very node the point names, which can be a text; with one, it is the
   * closest block or inline for that node.
   */
  getElement(pointName: PointName, type?: 'block' | 'inline'): Node | undefined {
    const { key } = this.selection.getPoint(pointName, this.document);
    if (type === 'block') return this.document.getClosestBlockFromPoint(key);
    return type === 'inline' ? this.document.getClosestInline(key) : this.document.getNode(key);
  }

  /** Cheaper than `set`: every operation needs it. */
  withDocument(document: Document): Value {
    // Selections and overlays are taken over unchecked, so an edit that displaces points has to
    // remap them before or after this call.
    const { selection, remoteSelections, injections, decorations, composing, isFocused, data } =
      this;
    return new Value(
      {
        document,
        selection,
        remoteSelections,
        injections,
        decorations,
        composing,
        isFocused,
        data,
      },
      true,
    );
  }

  /**
   * Gives the value after one operation, while `this` stays as it was. There is no default case:
   * under strict null checks, a new operation type without a case fails to compile, because the
   * end of the method could then be reached.
   */
  applyOperation(operation: Operation): Value {
    const { document } = this;
    switch (operation.type) {
      case 'insert_text':
      case 'remove_text': {
        const { path, offset, text } = operation;
        const changed =
          operation.type === 'insert_text'
            ? this.insertText(path, offset, text, operation.marks)
            : this.removeText(path, offset, text);
        // Points move by the text alone; only then do leaves kept in the operation replace the
        // computed ones. The path still fits, since editing a text moves no nodes.
        return changed.#restoreLeaves(operation);
      }
      case 'add_mark': {
        const { offset, length, mark } = operation;
        return this.#changeText(operation, (text) => text.addMarks(offset, length, [mark]));
      }
      case 'remove_mark': {
        const { offset, length, mark } = operation;
        return this.#changeText(operation, (text) => text.removeMark(offset, length, mark));
      }
      case 'set_mark': {
        const { offset, length, mark, properties } = operation;
        return this.#changeText(operation, (text) =>
          text.setMark(offset, length, mark, properties),
        );
      }
      // Here, as in a move, nodes change their paths but points refer to keys, so the new document
      // is enough.
      case 'insert_node':
        return this.withDocument(document.insertNode(operation.path, operation.node));
      case 'remove_node':
        return this.removeNode(operation.path);
      case 'move_node':
        return this.withDocument(document.moveNode(operation.path, operation.newPath));
      case 'split_node': {
        const { path, position, properties, restore } = operation;
        return this.splitNode(path, position, properties, restore);
      }
      case 'merge_node':
        return this.mergeNode(operation.path, operation.restore);
      case 'set_node':
        return this.#setNode(operation);
      case 'set_selection':
        return this.set('selection', operation.selection);
      case 'noop':
        return this;
    }
  }

  /**
   * A point right at the insertion moves along. Inserting 'ab' at 3 takes a caret from 3 to 5 and
   * leaves one at 2. So a decoration that starts at 3 doesn't take in the new text, while one that
   * ends at 3 grows over it.
   */
  insertText(path: NodePath, offset: number, text: string, marks?: readonly Mark[]): Value {
    const node = this.document.assertTextByPath(path);
    const document = this.document.replaceNode(path, node.insertText(offset, text, marks));
    return this.#movePointsOfText(document, node, (point) =>
      point.offset >= offset ? point.moveForward(text.length) : point,
    );
  }

  /**
   * Points behind the removed stretch move back by its length, and those within it fall to its
   * start. Removing 'abc' at 2 takes 7 to 4, and both 5 and 4 to 2, while 1 and 2 stay.
   */
  removeText(path: NodePath, offset: number, text: string): Value {
    const node = this.document.assertTextByPath(path);
    const document = this.document.replaceNode(path, node.removeText(offset, text));
    const end = offset + text.length;
    return this.#movePointsOfText(document, node, (point) => {
      if (point.offset >= end) return point.moveBackward(text.length);
      return point.offset > offset ? point.set('offset', offset) : point;
    });
  }

  /**
   * Joins the node to its previous sibling, whose key survives. For texts, points move on by the
   * sibling's length: merging 'de' into 'abc' takes offset 1 to 4. A `restore` node replaces the
   * joined one, which stands one place before the path.
   */
  mergeNode(path: NodePath, restore?: Node): Value {
    const { document: old } = this;
    const node = old.getNodeByPath(path);
    const previous = old.getPreviousSiblingByPath(path);
    let document = old.mergeNode(path);
    if (restore) document = document.replaceNode(Path.decrement(path), restore);
    // Has to run while the old document is still in place, because it looks up keys and the path
    // there.
    const value = this.#keepInjections(path);
    if (!(node instanceof Text) || !previous) return value.withDocument(document);
    const { length } = previous.text;
    return value.#movePointsOfText(
      document,
      node,
      (point) => new TextPoint({ key: previous.key, offset: length + point.offset }),
    );
  }

  /**
   * Points inside the removed node move to a neighbouring text, so a selection that was partly or
   * wholly in it survives where there is one.
   */
  removeNode(path: NodePath): Value {
    const { document: old } = this;
    const node = old.assertNodeByPath(path);
    const document = old.removeNode(path);
    const previous = old.getPreviousNodeByPath(path);
    const next = old.getNextNodeByPath(path);
    // With no neighbour on either side, a fresh value is made. Focus and data carry over;
    // selections, decorations, injections and the composing text start anew.
    if (!previous && !next) {
      return Value.create({ document, isFocused: this.isFocused, data: this.data });
    }
    const before = previous?.getLastText();
    const after = next?.getFirstText();
    // The text before wins. Removing 'cd' between 'ab' and 'ef' puts the caret at 2 in 'ab'; with
    // nothing before, it goes to 0 in 'ef'. If neither neighbour holds a text, points inside map
    // to null.
    const refuge = before
      ? new TextPoint({ key: before.key, offset: before.text.length })
      : after && new TextPoint({ key: after.key, offset: 0 });
    const isInside = ({ key }: AnyPoint) =>
      key === node.key || (node instanceof Element && node.hasNode(key));
    return this.#keepInjections(path)
      .updatePoints(document, (point) => (isInside(point) ? (refuge ?? null) : point), node)
      .withDocument(document);
  }

  /**
   * A point right at the split goes to the second half. Splitting a text at 3 takes offset 3 to 0
   * and 5 to 2 in the new text, while 2 stays in the first. The two nodes of `restore` replace the
   * halves before points are mapped, so that the key of the final second node is used.
   */
  splitNode(
    path: NodePath,
    position: number,
    properties?: NodeProperties,
    restore?: readonly [Node, Node],
  ): Value {
    const node = this.document.assertNodeByPath(path);
    let document = this.document.splitNode(path, position, properties);
    if (restore) {
      const [first, second] = restore;
      document = document.replaceNode(path, first).replaceNode(Path.increment(path), second);
    }
    const second = document.getNodeByPath(Path.increment(path));
    // Splitting an element changes no offset within a text, so its points need no mapping.
    if (!(node instanceof Text) || !second) return this.withDocument(document);
    return this.#movePointsOfText(document, node, (point) =>
      point.offset >= position
        ? new TextPoint({ key: second.key, offset: point.offset - position })
        : point,
    );
  }

  /** Carries selections and decorations over a change of the document. */
  updatePoints(document: Document, map: PointMap, removed?: Node): Value {
    const mapSelection = (selection: Selection): Selection | null => {
      const anchor = map(selection.anchor);
      // A collapsed selection reuses the mapped anchor, so the edit can't pull it apart.
      const focus = selection.isCollapsed ? anchor : map(selection.focus);
      if (!anchor || !focus) return null;
      const isSame = isSamePoint(anchor, selection.anchor) && isSamePoint(focus, selection.focus);
      return isSame ? selection : selection.merge({ anchor, focus });
    };
    // The user's own selection must exist and falls back to the default, whereas remote selections
    // without a place are dropped.
    const selection = mapSelection(this.selection) ?? Value.getDefaultSelection(document);
    const remoteSelections = mapList(this.remoteSelections, mapSelection);
    const decorations = mapList(this.decorations, (decoration) => {
      const start = map(decoration.start);
      const end = map(decoration.end);
      if (!start?.isTextPoint || !end?.isTextPoint) return null;
      // A decoration wholly inside a removed block goes with it. This needs its own test: both
      // ends have been moved to the same neighbouring text, and if that is empty, the check for
      // equal ends below would keep the decoration.
      const isRemoved =
        Block.isBlock(removed) &&
        removed.hasNode(decoration.start.key) &&
        removed.hasNode(decoration.end.key);
      if (isRemoved || !document.hasNode(start.key) || !document.hasNode(end.key)) return null;
      // A decoration without width is kept only in an empty text. Removing 'bc' from 'abcd' under
      // a decoration from 1 to 3 brings both ends to 1, and it is dropped because 'ad' remains.
      if (isSamePoint(start, end) && document.getNode(start.key)?.text !== '') return null;
      const isSame = isSamePoint(start, decoration.start) && isSamePoint(end, decoration.end);
      return isSame ? decoration : decoration.merge({ start, end });
    });
    const isSame =
      selection === this.selection &&
      remoteSelections === this.remoteSelections &&
      decorations === this.decorations;
    return isSame ? this : this.merge({ selection, remoteSelections, decorations });
  }

  /**
   * Points are written with their path in this document, set after the spread so that it wins over
   * a path from the point itself. Remote selections, focus, data and the composing text are not
   * written.
   */
  toJSON(options: ValueJsonOptions = {}) {
    const { document, selection, decorations, injections } = this;
    const writePoint = (point: AnyPoint) => ({
      ...point.toJSON(options),
      path: point.getPathIn(document),
    });
    return {
      klass: 'value' as const,
      document: document.toJSON(options),
      ...(options.preserveDecorations && {
        decorations: decorations.map(({ mark, start, end }) => ({
          mark: mark.toJSON(),
          start: writePoint(start),
          end: writePoint(end),
        })),
      }),
      ...(options.preserveSelections && {
        selection: { anchor: writePoint(selection.anchor), focus: writePoint(selection.focus) },
      }),
      ...(options.preserveInjections && {
        injections: injections.map((injection) => injection.toJSON()),
      }),
    };
  }

  /**
   * Points in other texts and edge points pass through unchanged. `text` is the node before the
   * edit, as the points still carry its key.
   */
  #movePointsOfText(document: Document, text: Text, move: (point: TextPoint) => TextPoint): Value {
    return this.updatePoints(document, (point) =>
      point.isTextPoint && point.key === text.key ? move(point) : point,
    ).withDocument(document);
  }

  /**
   * Leaves given by `restore` take precedence, and `edit` is then not called. An edit that returns
   * the same text keeps the same value.
   */
  #changeText(operation: { path: NodePath; restore?: Text['leaves'] }, edit: (text: Text) => Text) {
    const { path, restore } = operation;
    const text = this.document.assertTextByPath(path);
    const changed = restore ? text.set('leaves', restore) : edit(text);
    return changed === text ? this : this.withDocument(this.document.replaceNode(path, changed));
  }

  #restoreLeaves(operation: { path: NodePath; restore?: Text['leaves'] }): Value {
    return operation.restore ? this.#changeText(operation, (text) => text) : this;
  }

  #setNode(operation: OperationOf<'set_node'>): Value {
    const { path } = operation;
    const node = this.document.assertElementByPath(path);
    const properties = mergeUserProperties(this, operation);
    // With nothing to change, the value keeps its identity.
    if (isDeepEqual(properties, {})) return this;
    const document = this.document.replaceNode(path, node.merge(properties), true);
    return this.withDocument(document);
  }

  /** Drops those of the node at the path, and of nodes that are gone. */
  #keepInjections(path: NodePath): Value {
    // Keys are looked up in the document this value still holds, so callers swap the document
    // afterwards.
    const injections = this.injections.filter(({ key }) => {
      const place = this.document.getPath(key);
      return place !== null && !Path.isEqual(place, path);
    });
    return injections.length === this.injections.length ? this : this.set('injections', injections);
  }
}

/** The same list when nothing changes. */
function mapList<Item>(items: readonly Item[], map: (item: Item) => Item | null): readonly Item[] {
  // Items are compared by identity, so `map` signals no change by returning the very item it got;
  // null drops the item.
  if (items.length === 0) return items;
  const mapped = items.map(map).filter((item) => item !== null);
  const isSame = mapped.length === items.length && mapped.every((item, i) => item === items[i]);
  return isSame ? items : mapped;
}
