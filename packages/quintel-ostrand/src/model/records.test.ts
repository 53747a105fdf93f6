/*
 * These tests pin down how the model's immutable records behave: marks compare by value, texts
 * join equal leaves, and elements return edited copies while the earlier one stays usable. Small
 * builders write a text as rows of characters and mark names and read it back the same way. Where
 * `toBe` compares records or tables, getting the same object back is itself the rule under test.
 */
import { describe, expect, it } from 'vitest';
import { Block, Inline, type Leaf, Mark, nodeFromJSON, Path, Text } from './index.ts';

/**
 * `text(['ab', 'bold'], ['cd'])` makes a bold leaf `ab` and a plain leaf `cd`.
 */
const text = (...leaves: (readonly [text: string, ...marks: string[]])[]) =>
  Text.create({ leaves: leaves.map(([value, ...marks]) => ({ text: value, marks })) });
const shown = ({ leaves }: Text) =>
  leaves.map((leaf) => [leaf.text, ...leaf.marks.map((mark) => mark.type)]);

describe('Mark', () => {
  it('takes a type, a record or a mark, and is equal by type and data', () => {
    const bold = Mark.create('bold');
    expect(bold.isEqual(Mark.create({ type: 'bold' }))).toBe(true);
    const heavy = Mark.create({ type: 'bold', data: { weight: 500 } });
    expect(heavy.isEqual(Mark.create({ type: 'bold', data: { weight: 500 } }))).toBe(true);
    // The types match, but weight 700 against 500 makes the marks differ.
    expect(heavy.isEqual(heavy.merge({ data: { weight: 700 } }))).toBe(false);
    expect(() => Mark.create({ data: {} })).toThrow('`Mark.fromJS` requires a `type` string.');
    expect(() => Mark.create(7)).toThrow('`Mark.create` only accepts objects, strings or marks');
  });
});

describe('Text', () => {
  const boldThenPlain = text(['ab', 'bold'], ['cd']);
  const bold = [Mark.create('bold')];

  // Each row holds a title, an edit and the leaves expected from it. Offset 2 of `boldThenPlain`
  // is the border of its leaves: a plain `x` joins `cd`, a bold one joins `ab`. Cutting the italic
  // `b` from between bold `a` and `c` leaves one bold leaf `ac`.
  it.each([
    [
      'joins typed characters to those with the same marks',
      () => boldThenPlain.insertText(2, 'x'),
      [['ab', 'bold'], ['xcd']],
    ],
    [
      'inserts marked characters at the end of the earlier leaf',
      () => boldThenPlain.insertText(2, 'x', bold),
      [['abx', 'bold'], ['cd']],
    ],
    ['replaces the marks of an empty text', () => text(['', 'bold']).insertText(0, 'x'), [['x']]],
    [
      'keeps the marks of a text that becomes empty',
      () => text(['a', 'bold']).removeText(0, 'a'),
      [['', 'bold']],
    ],
    [
      'joins what meets after a removal',
      () => text(['a', 'bold'], ['b', 'italic'], ['c', 'bold']).removeText(1, 'b'),
      [['ac', 'bold']],
    ],
    [
      'keeps only common marks when everything is removed',
      () => text(['abc', 'bold'], ['de']).removeText(0, 'abcde'),
      [['']],
    ],
    [
      'leaves no empty leaf where a whole run was cut out',
      () => text(['a', 'bold'], ['bc'], ['d', 'bold']).removeText(1, 'bc'),
      [['ad', 'bold']],
    ],
    [
      'marks part of a leaf',
      () => text(['abcd']).addMarks(1, 2, bold),
      [['a'], ['bc', 'bold'], ['d']],
    ],
  ])('%s', (_, edit, leaves) => {
    expect(shown(edit())).toEqual(leaves);
  });

  it('returns the same text when nothing changes', () => {
    expect(boldThenPlain.addMarks(1, 0, bold)).toBe(boldThenPlain);
    // The text has 4 characters, so offset 9 lies beyond it: a removal there has no effect, while
    // an insertion throws.
    expect(boldThenPlain.removeText(9, 'x')).toBe(boldThenPlain);
    expect(boldThenPlain.getLeaves([])).toBe(boldThenPlain.leaves);
    expect(() => boldThenPlain.insertText(9, 'x')).toThrow('Text.insertTExt method excute failed');
  });

  it('lays decorations over its leaves', () => {
    const { key } = boldThenPlain;
    const mark = Mark.create('found');
    // Covers `b` and `c`, across the leaf border at 2, so both leaves are cut in two.
    const found = { start: { key, offset: 1 }, end: { key, offset: 3 }, mark };
    const nothing = { start: { key, offset: 1 }, end: { key, offset: 1 }, mark };
    expect(boldThenPlain.getLeaves([found]).map((leaf) => leaf.text)).toEqual(['a', 'b', 'c', 'd']);
    expect(boldThenPlain.getLeaves([nothing])).toBe(boldThenPlain.leaves);
    // A decoration with both ends in other texts is taken to run over the whole of this one.
    const elsewhere = { key: 'other', offset: 1 };
    const around = boldThenPlain.getLeaves([{ start: elsewhere, end: elsewhere, mark }]);
    expect(around.every((leaf: Leaf) => leaf.marks.some((each) => each.isEqual(mark)))).toBe(true);
  });
});

describe('Path', () => {
  // The result is -1, 0 or 1 by order, and null when one path leads to an ancestor of the other.
  it.each([
    [[0, 1], [0, 2], -1],
    [[0, 2], [0, 1], 1],
    [[0], [0, 1], null],
    [[0, 1], [0, 1], 0],
    [[], [0], null],
  ])('compares %j with %j', (a, b, expected) => {
    expect(Path.compare(a, b)).toBe(expected);
  });
});

describe('Element', () => {
  const paragraph = (...parts: string[]) =>
    Block.create({ nodes: parts.map((part) => Text.create(part)) });
  const root = () =>
    Block.create({ type: 'root', nodes: ['A', 'B', 'C', 'D'].map((letter) => paragraph(letter)) });
  const letters = (element: Block) => element.nodes.map((node) => node.text).join(' ');

  it('finds nodes by path and by key, also after edits', () => {
    const before = root();
    const last = before.nodes[3];
    // One index past a text still gives that text; a second one gives nothing.
    expect(before.getNodeByPath([0, 0, 5])).toBe(before.getNodeByPath([0, 0]));
    expect(before.getNodeByPath([0, 0, 5, 1])).toBeUndefined();
    expect(before.getPath(before.key)).toEqual([]);
    expect(before.getPath('elsewhere')).toBeNull();
    // The removal shifts `D` from 3 to 2 in the new element, while the old one keeps answering 3.
    const after = before.removeNode([0]);
    expect(after.getPath(last?.key ?? '')).toEqual([2]);
    expect(before.getPath(last?.key ?? '')).toEqual([3]);
  });

  it('keeps the table of keys when only characters change', () => {
    const before = root();
    const table = before.getKeysToEdgesTable();
    // Typing keeps the text's key and place, so the table can be reused. A new text brings a new
    // key and needs a new table.
    const typed = before.replaceNode([1, 0], before.assertTextByPath([1, 0]).insertText(1, '!'));
    expect(typed.getKeysToEdgesTable()).toBe(table);
    expect(letters(typed)).toBe('A B! C D');
    expect(typed.replaceNode([1, 0], Text.create('new')).getKeysToEdgesTable()).not.toBe(table);
  });

  it('moves, splits and merges', () => {
    // The target index counts after the removal: `B C D` takes `A` at 2 and becomes `B C A D`.
    expect(letters(root().moveNode([0], [2]))).toBe('B C A D');
    // The target's parent is named by its place before the move: `C` is at 2 then, and at 1 once
    // `A` is gone.
    expect(root().moveNode([0], [2, 0]).getNodeByPath([1])?.text).toBe('AC');
    expect(() => root().moveNode([0], [0, 0])).toThrow('[Element.moveNode] could not find element');
    // A split before the first child leaves an empty element at 1 and moves `B` to 2, where the
    // given type applies.
    const split = root().splitNode([1], 0, { type: 'heading' });
    expect(split.nodes.map((node) => node.text)).toEqual(['A', '', 'B', 'C', 'D']);
    expect(split.assertElementByPath([2]).type).toBe('heading');
    // `B` goes behind `A` as a second text; merging the paragraphs doesn't join their texts.
    const merged = root().mergeNode([1]);
    expect(merged.assertElementByPath([0]).nodes).toHaveLength(2);
    expect(() => root().mergeNode([0])).toThrow('it has no previous sibling');
    const mixed = paragraph('a').insertNode([1], Inline.create({ type: 'link' }));
    expect(() => mixed.mergeNode([1])).toThrow('Unable to merge two different kinds of nodes');
  });

  it('returns the texts between two others, and none in the wrong order', () => {
    const element = Block.create({
      nodes: [paragraph('a', 'b'), paragraph('c'), paragraph('d', 'e')],
    });
    // Skips `a` and `c`, so the range begins and ends in the middle of the element.
    const [, b, , d] = element.getTexts();
    const between = (from?: Text, to?: Text) =>
      element.getTextsBetweenPositions(from?.key ?? '', to?.key ?? '').map((each) => each.text);
    expect(between(b, d)).toEqual(['b', 'c', 'd']);
    expect(between(d, b)).toEqual([]);
  });

  it('writes JSON without keys, or with keys that no later node gets', () => {
    const element = root();
    expect(JSON.stringify(element.toJSON())).not.toContain('"key"');
    const json = element.toJSON({ preserveKeys: true });
    const copy = nodeFromJSON(JSON.parse(JSON.stringify(json)));
    expect(copy.toJSON({ preserveKeys: true })).toEqual(json);
    // Reading key 900000 must push the shared counter past it, or a later node could get a key
    // already in use.
    const foreign = nodeFromJSON({ klass: 'text', key: '900000', leaves: [] });
    expect(Number(Text.create().key)).toBeGreaterThan(Number(foreign.key));
  });
});
