/*
 * Turns strings and plain data into immutable stretches of text with marks, and treats a longer
 * text as an array of them. Changes go through `set` and `merge` to a new leaf, while adding marks
 * that are there or removing one that isn't returns the same leaf. Offsets count from the start of
 * the whole array, so the search also reports where the found leaf starts, and splitting subtracts
 * that to cut inside it.
 */
import { describe, ImmutableRecord, isPlainObject } from './ImmutableRecord.ts';
import { listUtils, Mark, setUtils } from './Mark.ts';

export interface LeafFields {
  text: string;
  marks: readonly Mark[];
}

interface FoundLeaf {
  index: number;
  leaf: Leaf;
  startOffset: number;
}

/**
 * Shared by the unmarked leaves that `create` makes, and the empty start for a union that only
 * drops duplicates.
 */
const noMarks: readonly Mark[] = Object.freeze([]);

/** A stretch of characters with the same marks. */
export class Leaf extends ImmutableRecord<LeafFields> {
  readonly text: string;
  readonly marks: readonly Mark[];

  constructor({ text, marks }: LeafFields) {
    super();
    this.text = text;
    this.marks = marks;
    this.freeze();
  }

  /**
   * Marks freeze themselves when they are made, so the walk through all fields in the base class
   * isn't needed. The array is frozen in place, not copied: whoever passed it can't change it
   * afterwards.
   */
  protected override freeze(): void {
    Object.freeze(this.marks);
    Object.freeze(this);
  }

  static create(value: unknown): Leaf {
    if (value instanceof Leaf) return value;
    if (typeof value === 'string') return new Leaf({ text: value, marks: noMarks });
    if (isPlainObject(value)) {
      const { text, marks } = value;
      // A text that isn't a string becomes empty. The union drops repeated marks, so ["bold",
      // "bold"] ends up as one mark.
      return new Leaf({
        text: typeof text === 'string' ? text : '',
        marks:
          Array.isArray(marks) && marks.length > 0
            ? setUtils.union(noMarks, marks.map(Mark.create))
            : noMarks,
      });
    }
    throw new Error(
      `\`Leaf.create\` only accepts objects, strings or leaves, but you passed it: ${describe(value)}`,
    );
  }

  /**
   * The defaults also apply to a field passed as undefined, which keeps its old value here; the
   * spread in the base class would overwrite it.
   */
  override merge({ text = this.text, marks = this.marks }: Partial<LeafFields>): this {
    const Kind = this.constructor as new (fields: LeafFields) => this;
    return new Kind({ text, marks });
  }

  /** Drops empty leaves and joins neighbours with the same marks; some leaf always remains. */
  static normalizeLeaves(leaves: readonly Leaf[]): readonly Leaf[] {
    const isNormal = (leaf: Leaf, index: number) => {
      const previous = leaves[index - 1];
      return (
        leaf.text !== '' && !(previous && listUtils.hasSameMembers(previous.marks, leaf.marks))
      );
    };
    // A list that needs no change comes back as the same array. A single leaf stays even if it is
    // empty.
    if (leaves.length <= 1 || leaves.every(isNormal)) return leaves;
    const result: Leaf[] = [];
    for (const leaf of leaves) {
      if (leaf.text === '') continue;
      // Looks at the result, not at the input, so leaves on both sides of a dropped empty one are
      // joined too: bold "a", plain "", bold "b" gives bold "ab".
      const previous = result.at(-1);
      if (previous && listUtils.hasSameMembers(previous.marks, leaf.marks)) {
        result[result.length - 1] = previous.set('text', previous.text + leaf.text);
      } else {
        result.push(leaf);
      }
    }
    // If all were empty, the first one stays and keeps its marks.
    return result.length > 0 ? result : leaves.slice(0, 1);
  }

  /** At a boundary of two leaves, the earlier one. */
  static searchLeafAtOffset(leaves: readonly Leaf[], offset: number): FoundLeaf | undefined {
    let startOffset = 0;
    for (const [index, leaf] of leaves.entries()) {
      // With lengths 3 and 2, offset 3 gives the first leaf and offset 4 the second with a
      // `startOffset` of 3. Offset 6 is past the end and finds nothing.
      if (startOffset + leaf.text.length >= offset) return { index, leaf, startOffset };
      startOffset += leaf.text.length;
    }
    return undefined;
  }

  /** Cuts the leaf that holds the offset in two. */
  static splitLeaves(
    leaves: readonly Leaf[],
    offset: number,
  ): [before: readonly Leaf[], after: readonly Leaf[]] {
    if (offset <= 0) return [[], leaves];
    const found = Leaf.searchLeafAtOffset(leaves, offset);
    if (!found) return [leaves, []];
    const { index, leaf, startOffset } = found;
    const cut = offset - startOffset;
    // A cut at the end of a leaf goes between two leaves, so no empty one arises. With "abc" and
    // "de", offset 3 ends here, while offset 4 has a cut of 1 and gives "abc", "d" and "e".
    if (cut === leaf.text.length) return [leaves.slice(0, index + 1), leaves.slice(index + 1)];
    return [
      [...leaves.slice(0, index), leaf.set('text', leaf.text.slice(0, cut))],
      [leaf.set('text', leaf.text.slice(cut)), ...leaves.slice(index + 1)],
    ];
  }

  addMark(mark: Mark): this {
    return this.addMarks([mark]);
  }

  addMarks(marks: readonly Mark[]): this {
    const union = setUtils.union(this.marks, marks);
    // `union` returns its first list itself when it adds nothing, so comparing identity is enough.
    return union === this.marks ? this : this.set('marks', union);
  }

  removeMark(mark: Mark): this {
    const rest = this.marks.filter((each) => !each.isEqual(mark));
    return rest.length === this.marks.length ? this : this.set('marks', rest);
  }

  setMark(mark: Mark, newMark: Mark): this {
    if (!setUtils.has(this.marks, mark)) return this;
    const replaced = this.marks.map((each) => (each.isEqual(mark) ? newMark : each));
    // The new mark takes the old one's position. If the leaf had an equal one already, the union
    // leaves just the first: with bold and italic, turning bold into italic gives a single italic.
    return this.set('marks', setUtils.union(noMarks, replaced));
  }

  toJSON() {
    return {
      klass: 'leaf' as const,
      text: this.text,
      marks: this.marks.map((mark) => mark.toJSON()),
    };
  }
}
