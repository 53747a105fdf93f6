/*
 * Stores a text as a list of leaves, each a run of characters with its marks, and edits it by
 * building new texts. Edits by offset find or split the leaves concerned, change those, and pass
 * the new list to a shared private constructor helper that keeps the key and class. The list is
 * normalized on construction unless an edit has already taken care of it. Reading marks over a
 * range goes the other way, combining the marks of the leaves it touches.
 */
import { ModelError } from './errors.ts';
import { describe, ImmutableRecord, isPlainObject, type JsonOptions } from './ImmutableRecord.ts';
import { keyUtils } from './keyUtils.ts';
import { Leaf } from './Leaf.ts';
import { listUtils, type Mark, type MarkFields, setUtils } from './Mark.ts';

export interface TextFields {
  key: string;
  leaves: readonly Leaf[];
}

/** A mark over a range of texts that is only shown, never stored. */
export interface TextDecoration {
  start: { key: string; offset: number };
  end: { key: string; offset: number };
  mark: Mark;
}

/** For edits that have already joined the leaves where something changed. */
export const SUPRESS_NORMALIZE = { normalize: false } as const;

/**
 * One frozen list shared by all results without marks, so they keep the same identity.
 */
const noMarks: readonly Mark[] = Object.freeze([]);

/** Characters with their marks. Offsets count UTF-16 code units. */
export class Text extends ImmutableRecord<TextFields> {
  readonly key: string;
  readonly leaves: readonly Leaf[];

  constructor({ key, leaves }: TextFields, { normalize = true }: { normalize?: boolean } = {}) {
    super();
    this.key = key;
    this.leaves = normalize ? Leaf.normalizeLeaves(leaves) : leaves;
    this.freeze();
  }

  /**
   * Freezes the list of leaves too. With `normalize: false` that is the very array passed in, so
   * callers must not change it afterwards.
   */
  protected override freeze(): void {
    Object.freeze(this.leaves);
    Object.freeze(this);
  }

  static create(value: unknown = ''): Text {
    if (value instanceof Text) return value;
    if (typeof value === 'string') {
      return new Text({ key: keyUtils.create(), leaves: [Leaf.create(value)] });
    }
    if (isPlainObject(value)) {
      const { key, leaves } = value;
      if (typeof key === 'string') keyUtils.reserve(key);
      return new Text({
        key: typeof key === 'string' ? key : keyUtils.create(),
        leaves: Array.isArray(leaves) ? leaves.map(Leaf.create) : [],
      });
    }
    throw new Error(
      `\`Text.create\` only accepts objects, strings or texts, but you passed it: ${describe(value)}`,
    );
  }

  static isText(value: unknown): value is Text {
    return value instanceof Text;
  }

  static isTextList(this: void, nodes: readonly unknown[]): nodes is readonly Text[] {
    return nodes.every(Text.isText);
  }

  get text(): string {
    const { leaves } = this;
    if (leaves.length === 1) return leaves[0]?.text ?? '';
    return leaves.map((leaf) => leaf.text).join('');
  }

  get isText(): true {
    return true;
  }

  get isElement(): false {
    return false;
  }

  get isBlock(): false {
    return false;
  }

  get isInline(): false {
    return false;
  }

  toSubType(): this {
    return this;
  }

  getFirstText(): Text {
    return this;
  }

  getLastText(): Text {
    return this;
  }

  /**
   * Same leaves under a new key; they are already normalized.
   */
  regenerateKey(): this {
    return this.#with(this.leaves, SUPRESS_NORMALIZE, keyUtils.create());
  }

  getMarks(): readonly Mark[] {
    return this.leaves.reduce((marks, leaf) => setUtils.union(marks, leaf.marks), noMarks);
  }

  /** The marks that every character has. */
  getActiveMarks(): readonly Mark[] {
    return commonMarks(this.leaves);
  }

  getMarksAtIndex(index: number): readonly Mark[] {
    return Leaf.searchLeafAtOffset(this.leaves, index)?.leaf.marks ?? noMarks;
  }

  /**
   * The whole-text case comes before the check for an empty range, so that an empty text asked for
   * 0 to 0 still reports its marks.
   */
  getMarksBetweenOffsets(start: number, end: number): readonly Mark[] {
    const { text } = this;
    if (start <= 0 && end >= text.length) return this.getMarks();
    if (start >= end) return noMarks;
    if (text === '') return this.getActiveMarks();
    return this.#leavesBetween(start, end).reduce(
      (marks, leaf) => setUtils.union(marks, leaf.marks),
      noMarks,
    );
  }

  /**
   * Like `getMarksBetweenOffsets`, but keeps only marks shared by all touched leaves instead of
   * collecting every one.
   */
  getActiveMarksBetweenOffsets(start: number, end: number): readonly Mark[] {
    const { text } = this;
    if ((start <= 0 && end >= text.length) || (text === '' && start < end)) {
      return this.getActiveMarks();
    }
    return start >= end ? noMarks : commonMarks(this.#leavesBetween(start, end));
  }

  /** The leaves to render: those of the text, cut where a decoration begins or ends. */
  getLeaves(decorations: readonly TextDecoration[]): readonly Leaf[] {
    // A decoration counts as touching this text even if neither of its ends is here, so callers
    // must pass only those that do.
    const { key, leaves, text } = this;
    if (decorations.length === 0) return leaves;
    const marks = decorations.map((decoration) => decoration.mark);
    if (leaves.length === 0) return [Leaf.create({ text: '', marks })];
    // With no characters to divide, the first leaf takes all the marks, whatever the offsets.
    if (text === '') return leaves.slice(0, 1).map((leaf) => leaf.addMarks(marks));

    let result = leaves;
    for (const { start, end, mark } of decorations) {
      // An end in another text means the decoration runs to this text's edge. In a text of length
      // 10, one that starts here at 4 and ends in a later text covers 4 to 10. Adding marks leaves
      // the length alone, so the offsets hold for the next decoration.
      const from = start.key === key ? start.offset : 0;
      const to = Math.min(end.key === key ? end.offset : text.length, text.length);
      if (from < to) result = changeLeaves(result, from, to - from, (leaf) => leaf.addMark(mark));
    }
    // Hands back the original array when no decoration applied, so callers can compare by
    // identity.
    return result === leaves ? leaves : Leaf.normalizeLeaves(result);
  }

  addMarks(offset: number, length: number, marks: readonly Mark[]): this {
    // Marks live on leaves, so a text without one gets an empty leaf to hold them.
    if (this.leaves.length === 0 && offset === 0) {
      return this.#with([Leaf.create({ text: '', marks })]);
    }
    return this.#changeMarks(offset, length, (leaf) => leaf.addMarks(marks));
  }

  removeMark(offset: number, length: number, mark: Mark): this {
    return this.#changeMarks(offset, length, (leaf) => leaf.removeMark(mark));
  }

  setMark(offset: number, length: number, mark: Mark, properties: Partial<MarkFields>): this {
    // An empty text is changed only by a call with length 0, which reaches its first leaf in
    // `#changeMarks`.
    if (this.text === '' && length !== 0) return this;
    const newMark = mark.merge(properties);
    return this.#changeMarks(offset, length, (leaf) => leaf.setMark(mark, newMark));
  }

  insertText(offset: number, text: string, marks: readonly Mark[] = noMarks): this {
    // The offset is ignored here, and the old empty leaf is replaced: its marks are lost unless
    // the caller passes them in.
    if (this.text === '') return this.#with([Leaf.create({ text, marks })]);
    if (text === '') return this;
    const found = Leaf.searchLeafAtOffset(this.leaves, offset);
    if (!found) {
      throw new ModelError('Text.insertTExt', `could not find leaf with offset: ${offset}`);
    }
    const { index, leaf, startOffset } = found;
    // Turns the text's offset into one within the leaf. For 'abc' and 'def' with offset 4, the
    // second leaf starts at 3 and is cut into 'd' and 'ef'.
    const before = leaf.text.slice(0, offset - startOffset);
    const after = leaf.text.slice(offset - startOffset);
    const leaves = [...this.leaves];
    // With equal marks the leaf just grows. Its marks do not change, so it cannot newly match a
    // neighbour and normalizing can be skipped.
    if (listUtils.hasSameMembers(leaf.marks, marks)) {
      leaves[index] = leaf.set('text', before + text + after);
      return this.#with(leaves, SUPRESS_NORMALIZE);
    }
    const inserted = Leaf.create({ text, marks });
    // Either half may be empty when the offset is at the leaf's edge, so this path leaves
    // normalizing on.
    leaves.splice(index, 1, leaf.set('text', before), inserted, leaf.set('text', after));
    return this.#with(leaves);
  }

  /** Removes as many characters as `text` has. */
  removeText(offset: number, text: string): this {
    const { leaves } = this;
    const { length } = this.text;
    if (text === '' || offset >= length) return this;
    // Only the length of `text` matters. Taking 2 characters at 1 from 'hello' leaves 'h' before
    // and 'lo' after; a length beyond the end removes the rest.
    const [before, rest] = Leaf.splitLeaves(leaves, offset);
    const [, after] = Leaf.splitLeaves(rest, text.length);
    // Only the two leaves that now meet at the cut can have become joinable, so just these are
    // normalized and the others are reused.
    const joined = Leaf.normalizeLeaves([...before.slice(-1), ...after.slice(0, 1)]);
    const result = [...before.slice(0, -1), ...joined, ...after.slice(1)];
    if (result.length > 0 && result.some((leaf) => leaf.text !== '')) {
      return this.#with(result, SUPRESS_NORMALIZE);
    }
    // An emptied text keeps its formatting for what is typed next.
    return this.#with([Leaf.create({ text: '', marks: this.getActiveMarks() })]);
  }

  /**
   * The first half keeps the key and the second gets a new one, so the two can stand in one
   * document. A half without leaves takes the marks of the leaf at the cut: splitting 'abcd' at 4
   * gives a second text that is empty but formatted like the 'd'.
   */
  splitText(position: number): [first: this, second: this] {
    const [before, after] = Leaf.splitLeaves(this.leaves, position);
    const empty = (marks: readonly Mark[] = noMarks) => [Leaf.create({ text: '', marks })];
    return [
      this.#with(before.length > 0 ? before : empty(after[0]?.marks)),
      this.#with(
        after.length > 0 ? after : empty(before.at(-1)?.marks),
        undefined,
        keyUtils.create(),
      ),
    ];
  }

  /**
   * Keeps this text's key. The leaves are normalized because the last one here and the first one
   * there may have the same marks.
   */
  mergeText(other: Text): this {
    return this.#with([...this.leaves, ...other.leaves]);
  }

  toJSON({ preserveKeys }: JsonOptions = {}) {
    return {
      klass: 'text' as const,
      leaves: this.leaves.map((leaf) => leaf.toJSON()),
      ...(preserveKeys && { key: this.key }),
    };
  }

  /**
   * Builds through the object's own constructor, so a subclass stays itself; such a class must
   * accept the same two arguments.
   */
  #with(leaves: readonly Leaf[], options?: { normalize?: boolean }, key = this.key): this {
    const Kind = this.constructor as new (fields: TextFields, options?: object) => this;
    return new Kind({ key, leaves }, options);
  }

  #leavesBetween(start: number, end: number): Leaf[] {
    let leafEnd = 0;
    return this.leaves.filter((leaf) => {
      const leafStart = leafEnd;
      leafEnd += leaf.text.length;
      // Leaves that only touch the range are left out. With leaves of 3 and 2 characters, the
      // range 3 to 4 takes just the second.
      return leafEnd > start && leafStart < end;
    });
  }

  #changeMarks(offset: number, length: number, change: (leaf: Leaf) => Leaf): this {
    const end = getLength(this.leaves);
    // An empty text has no characters to change, so the first leaf is changed whatever the length.
    // If the change returns the same leaf, the text itself is returned.
    if (end === 0 && offset === 0) {
      const [first] = this.leaves;
      const changed = first && change(first);
      return changed === first || !changed ? this : this.#with([changed]);
    }
    if (length <= 0 || offset >= end) return this;
    return this.#with(changeLeaves(this.leaves, offset, length, change));
  }
}

function getLength(leaves: readonly Leaf[]): number {
  let length = 0;
  for (const { text } of leaves) length += text.length;
  return length;
}

/**
 * Starts from the first leaf's marks and narrows them; no leaves means no marks.
 */
function commonMarks(leaves: readonly Leaf[]): readonly Mark[] {
  const [first, ...others] = leaves;
  if (!first) return noMarks;
  return others.reduce((marks, leaf) => setUtils.intersect(marks, leaf.marks), first.marks);
}

function changeLeaves(
  leaves: readonly Leaf[],
  offset: number,
  length: number,
  change: (leaf: Leaf) => Leaf,
): readonly Leaf[] {
  let start = 0;
  for (const [index, leaf] of leaves.entries()) {
    // Most changes are of a whole leaf.
    if (start === offset && leaf.text.length === length) return leaves.with(index, change(leaf));
    // Leaves are in order, so once the offset is reached or passed no later one can start there.
    if (start >= offset) break;
    start += leaf.text.length;
  }
  // The general case cuts at both ends of the range. For 'abcd' with offset 1 and length 2, 'a'
  // and 'd' stay as they are and 'bc' is changed. The result is not normalized; callers do that.
  const [before, rest] = Leaf.splitLeaves(leaves, offset);
  const [middle, after] = Leaf.splitLeaves(rest, length);
  return [...before, ...middle.map(change), ...after];
}
