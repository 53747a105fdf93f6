/*
 * Describes a formatting as a type with frozen data, and compares marks by content instead of
 * identity. The set functions build on that equality, and leaves use them to avoid repeated marks
 * and to tell whether neighbours can be joined.
 */
import isDeepEqual from 'fast-deep-equal';
import { type Data, describe, ImmutableRecord, isPlainObject } from './ImmutableRecord.ts';

export interface MarkFields {
  type: string;
  data: Data;
}

export type MarkLike = Mark | string | { type: string; data?: Data };

/** A formatting of characters, such as "bold". */
export class Mark extends ImmutableRecord<MarkFields> {
  readonly type: string;
  readonly data: Data;

  constructor({ type, data }: MarkFields) {
    super();
    this.type = type;
    // The copy keeps the caller's own object from being frozen. Nested objects are shared, though,
    // and `freeze` reaches them.
    this.data = { ...data };
    this.freeze();
  }

  static create(properties: unknown): Mark {
    if (properties instanceof Mark) return properties;
    const fields = typeof properties === 'string' ? { type: properties } : properties;
    if (!isPlainObject(fields)) {
      throw new Error(
        `\`Mark.create\` only accepts objects, strings or marks, but you passed it: ${describe(properties)}`,
      );
    }
    const { type, data } = fields;
    if (typeof type !== 'string') throw new Error('`Mark.fromJS` requires a `type` string.');
    // Data that isn't a plain object is dropped without an error, unlike a missing type.
    return new Mark({ type, data: isPlainObject(data) ? data : {} });
  }

  static fromJSON(json: unknown): Mark {
    return Mark.create(json);
  }

  static isMark(value: unknown): value is Mark {
    return value instanceof Mark;
  }

  isEqual(mark: Mark): boolean {
    return this === mark || (this.type === mark.type && isDeepEqual(this.data, mark.data));
  }

  toJSON() {
    return { klass: 'mark' as const, type: this.type, data: { ...this.data } };
  }
}

const has = (marks: readonly Mark[], mark: Mark) => marks.some((each) => each.isEqual(mark));

/** Lists of marks as sets. */
export const setUtils = {
  has,

  union(a: readonly Mark[], b: readonly Mark[]): readonly Mark[] {
    // A single mark can't repeat, so the list itself is returned without a copy.
    if (a.length === 0 && b.length === 1) return b;
    // The slice finds repeats within `b`: bold joined with italic, italic, bold gives bold,
    // italic.
    const added = b.filter((mark, index) => !has(a, mark) && !has(b.slice(0, index), mark));
    return added.length > 0 ? [...a, ...added] : a;
  },

  intersect(a: readonly Mark[], b: readonly Mark[]): readonly Mark[] {
    return a.filter((mark) => has(b, mark));
  },
};

export const listUtils = {
  hasSameMembers(a: readonly Mark[], b: readonly Mark[]): boolean {
    // Order doesn't matter. Checking one direction is enough only because neither list repeats a
    // mark; bold, bold would otherwise match bold, italic.
    return a === b || (a.length === b.length && a.every((mark) => has(b, mark)));
  },
};
