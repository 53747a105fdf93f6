/*
 * Two kinds of frozen records change how nodes are shown while the document stays as it is: one
 * puts extra data on an element, the other lays a mark over a range between two text points. Their
 * `create` methods turn plain objects into records and return an existing instance unchanged, and
 * `fromJSON` goes through them.
 */
import { Element, type Node } from './Element.ts';
import {
  type Data,
  describe,
  ImmutableRecord,
  isPlainObject,
  type JsonOptions,
} from './ImmutableRecord.ts';
import { Mark } from './Mark.ts';
import { TextPoint } from './Point.ts';

type MergeData = (nodeData: Data, injected: Data) => Data;

export interface InjectionFields {
  key: string;
  data: Data;
  mergeData: MergeData;
}

/**
 * Injected values win over the node's own: `{ a: 1, b: 2 }` with `{ b: 3 }` gives `{ a: 1, b: 3
 * }`.
 */
const overlay: MergeData = (nodeData, injected) => ({ ...nodeData, ...injected });

/** Data that a node is rendered with, beside its own. */
export class Injection extends ImmutableRecord<InjectionFields> {
  readonly key: string;
  readonly data: Data;
  readonly mergeData: MergeData;

  constructor({ key, data, mergeData }: InjectionFields) {
    super();
    this.key = key;
    // A shallow copy, so keys added to the caller's object later don't show up here.
    this.data = { ...data };
    this.mergeData = mergeData;
    // Comes last, since fields can't be assigned once the record is frozen.
    this.freeze();
  }

  static create(value: unknown): Injection {
    if (value instanceof Injection) return value;
    if (!isPlainObject(value)) {
      throw new Error(
        `\`Injection.create\` only accepts objects or injections, but you passed it: ${describe(value)}`,
      );
    }
    const { key, data, mergeData } = value;
    return new Injection({
      key: String(key),
      data: isPlainObject(data) ? data : {},
      mergeData: typeof mergeData === 'function' ? (mergeData as MergeData) : overlay,
    });
  }

  static fromJSON(json: unknown): Injection {
    if (!isPlainObject(json)) return Injection.create(json);
    // A merge function has no JSON form, so an injection read from JSON gets the default overlay.
    const { key, data } = json;
    return Injection.create({ key, data });
  }

  static isInjection(value: unknown): value is Injection {
    return value instanceof Injection;
  }

  static injectIntoNode(injections: readonly Injection[], node: Node): Node {
    if (!(node instanceof Element)) return node;
    const own = injections.filter(({ key }) => key === node.key);
    // The same object comes back when nothing applies, so a comparison by identity sees no change.
    if (own.length === 0) return node;
    // Injections for one key run in list order, each on the result of the one before, so with the
    // default merge a later one wins.
    const data = own.reduce(
      (merged, injection) => injection.mergeData(merged, injection.data),
      node.data,
    );
    return node.set('data', data);
  }

  toJSON() {
    return { key: this.key, data: { ...this.data } };
  }
}

export interface DecorationFields {
  start: TextPoint;
  end: TextPoint;
  mark: Mark;
}

/** A mark over a range of texts that is shown but not part of the document. */
export class Decoration extends ImmutableRecord<DecorationFields> {
  readonly start: TextPoint;
  readonly end: TextPoint;
  readonly mark: Mark;

  constructor({ start, end, mark }: DecorationFields) {
    super();
    this.start = start;
    this.end = end;
    this.mark = mark;
    this.freeze();
  }

  static create(value: unknown): Decoration {
    if (value instanceof Decoration) return value;
    if (!isPlainObject(value)) {
      throw new Error(
        `\`Decoration.create\` only accepts objects or decorations, but you passed it: ${describe(value)}`,
      );
    }
    return new Decoration({
      start: TextPoint.create(value.start),
      end: TextPoint.create(value.end),
      mark: Mark.create(value.mark),
    });
  }

  static fromJSON(json: unknown): Decoration {
    return Decoration.create(json);
  }

  static isDecoration(value: unknown): value is Decoration {
    return value instanceof Decoration;
  }

  /**
   * The options reach the two points; the mark is written without them.
   */
  toJSON(options: JsonOptions = {}) {
    return {
      start: this.start.toJSON(options),
      end: this.end.toJSON(options),
      mark: this.mark.toJSON(),
    };
  }
}
