/*
 * Models a place in a document as a frozen value, either an offset in a text or an edge of a node.
 * Both kinds carry the key of their node, and the base class picks the kind from raw input. A
 * point holds no reference to a document, so lookups take one as an argument. Edge points become
 * offsets by finding a text in or beside their node.
 */
import type { Element, Node } from './Element.ts';
import { describe, ImmutableRecord, isPlainObject, type JsonOptions } from './ImmutableRecord.ts';
import type { NodePath } from './Path.ts';

export type EdgeName = 'before' | 'after';

export interface TextPointFields {
  key: string;
  offset: number;
}

export interface EdgePointFields {
  key: string;
  edge: EdgeName;
}

const describeRefusal = (value: unknown) =>
  `\`Point.create\` only accepts objects or points, but you passed it: ${describe(value)}`;

/** A place in a document: between two characters, or at the edge of a whole node. */
export abstract class Point<
  Fields extends { key: string } = { key: string },
> extends ImmutableRecord<Fields> {
  readonly key: string;

  /**
   * Leaves freezing to the subclasses: they still assign `offset` or `edge` after `super()`, which
   * would throw on a frozen object.
   */
  constructor({ key }: { key: string }) {
    super();
    this.key = key;
  }

  /**
   * An existing point comes back as the same object. For plain objects the presence of `edge`
   * decides, whatever its value: `{ key: 'a', offset: 2 }` gives a text point.
   */
  static create(value: unknown): AnyPoint {
    if (value instanceof TextPoint || value instanceof EdgePoint) return value;
    if (!isPlainObject(value)) throw new Error(describeRefusal(value));
    return 'edge' in value ? EdgePoint.create(value) : TextPoint.create(value);
  }

  static fromJSON(json: unknown): AnyPoint {
    return isPlainObject(json) && 'edge' in json ? EdgePoint.fromJSON(json) : Point.create(json);
  }

  abstract readonly isTextPoint: boolean;
  abstract readonly isEdgePoint: boolean;
  /** Identifies the place for rendering. */
  abstract readonly viewKey: string;
  abstract convertToTextPoint(document: Element): TextPoint;
  abstract toJSON(options?: JsonOptions): object;

  getPathIn(document: Element): NodePath | null {
    return document.getPath(this.key);
  }
}

export type AnyPoint = TextPoint | EdgePoint;

export class TextPoint extends Point<TextPointFields> {
  readonly offset: number;

  constructor({ key, offset }: TextPointFields) {
    super({ key });
    this.offset = offset;
    this.freeze();
  }

  static override create(value: unknown): TextPoint {
    if (value instanceof TextPoint) return value;
    if (!isPlainObject(value)) throw new Error(describeRefusal(value));
    // Missing or null fields fall back, so `{}` becomes offset 0 under the key 'NONE', and an
    // offset of '3' becomes the number 3.
    return new TextPoint({ key: String(value.key ?? 'NONE'), offset: Number(value.offset ?? 0) });
  }

  static override fromJSON(json: unknown): TextPoint {
    return TextPoint.create(json);
  }

  get isTextPoint(): true {
    return true;
  }

  get isEdgePoint(): false {
    return false;
  }

  get viewKey(): string {
    return `${this.key}-${this.offset}`;
  }

  convertToTextPoint(): TextPoint {
    return this;
  }

  /** Not limited to the text: callers check the result. */
  moveForward(count: number): this {
    return this.set('offset', this.offset + count);
  }

  moveBackward(count: number): this {
    return this.moveForward(-count);
  }

  /**
   * A node without texts leaves the point where it is.
   */
  moveToStartOfNode(node: Node): TextPoint {
    const text = node.getFirstText();
    return text ? new TextPoint({ key: text.key, offset: 0 }) : this;
  }

  moveToEndOfNode(node: Node): TextPoint {
    const text = node.getLastText();
    return text ? new TextPoint({ key: text.key, offset: text.text.length }) : this;
  }

  isAtStartOfNode(node: Node): boolean {
    return this.offset === 0 && node.getFirstText()?.key === this.key;
  }

  isAtEndOfNode(node: Node): boolean {
    const text = node.getLastText();
    return text?.key === this.key && this.offset === text.text.length;
  }

  /**
   * Without `preserveKeys` the key is left out, and reading the result back gives the key 'NONE'.
   */
  toJSON({ preserveKeys }: JsonOptions = {}) {
    return { offset: this.offset, ...(preserveKeys && { key: this.key }) };
  }
}

export class EdgePoint extends Point<EdgePointFields> {
  static readonly BEFORE = 'before';
  static readonly AFTER = 'after';

  readonly edge: EdgeName;

  constructor({ key, edge }: EdgePointFields) {
    super({ key });
    this.edge = edge;
    this.freeze();
  }

  static override create(value: unknown): EdgePoint {
    if (value instanceof EdgePoint) return value;
    if (!isPlainObject(value)) throw new Error(describeRefusal(value));
    return new EdgePoint({ key: String(value.key ?? 'NONE'), edge: value.edge as EdgeName });
  }

  static override fromJSON(json: unknown): EdgePoint {
    return EdgePoint.create(json);
  }

  get isTextPoint(): false {
    return false;
  }

  get isEdgePoint(): true {
    return true;
  }

  get viewKey(): string {
    return `${this.key}-${this.edge}`;
  }

  /** The nearest place in a text: in the node if it has any, else beside it. */
  convertToTextPoint(document: Element): TextPoint {
    // For a node with the texts 'ab' and 'cde', 'before' gives 'ab' at 0 and 'after' gives 'cde'
    // at 3.
    const node = document.getNode(this.key);
    const isBefore = this.edge === 'before';
    const inside = isBefore ? node?.getFirstText() : node?.getLastText();
    // Without a text inside, the edge no longer matters: the end of the text before wins over the
    // start of the text after.
    const previous = inside ? undefined : document.getPreviousText(this.key);
    const text = inside ?? previous ?? document.getNextText(this.key);
    // With no text to be found this is true, so the result is offset 0 under the point's own key.
    const isAtStart = inside ? isBefore : !previous;
    return new TextPoint({
      key: text?.key ?? this.key,
      offset: isAtStart ? 0 : (text?.text.length ?? 0),
    });
  }

  /**
   * Only the node's own edge counts, not that of a child at the same spot.
   */
  isAtStartOfNode(node: Node): boolean {
    return node.key === this.key && this.edge === 'before';
  }

  isAtEndOfNode(node: Node): boolean {
    return node.key === this.key && this.edge === 'after';
  }

  toJSON({ preserveKeys }: JsonOptions = {}) {
    return { klass: 'point' as const, edge: this.edge, ...(preserveKeys && { key: this.key }) };
  }
}

/**
 * View keys join the node key with the offset or edge, so separately built points match, while
 * 'a-0' and 'a-before' stay different.
 */
export function isSamePoint(a: AnyPoint, b: AnyPoint): boolean {
  return a === b || a.viewKey === b.viewKey;
}
