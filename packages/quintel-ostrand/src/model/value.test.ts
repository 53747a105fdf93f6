/*
 * Checks how editor values behave under operations, serialization, text measuring, point movement
 * and fragment cutting. Most cases write paragraphs as strings with "|" for the caret, turn them
 * into a Value, apply something and compare the strings or the JSON that come out. Undo is tested
 * by applying an operation and then its inverse, so an operation has to be completed against the
 * document as it was before the change. The point tests share a mixed document and a small
 * controller that holds the current value, with texts addressed by their index in document order.
 */
import { describe, expect, it } from 'vitest';
import {
  Block,
  Decoration,
  Document,
  type EditorController,
  getMoveWordOffset,
  getWordRange,
  Inline,
  Mark,
  matchUserData,
  mergeUserProperties,
  type Node,
  nextBreak,
  normalizeText,
  Operation,
  pointAtDistance,
  previousBreak,
  Selection,
  Text,
  userSelect,
  Value,
} from './index.ts';

/**
 * Strings become new texts, while nodes are put in as they are, so a test can keep a text it made
 * itself and use its key for a selection.
 */
const paragraph = (...nodes: (string | Node)[]) =>
  Block.create({
    nodes: nodes.map((node) => (typeof node === 'string' ? Text.create(node) : node)),
  });

/** A document with the caret at the "|". */
function editor(...paragraphs: string[]): Value {
  // The marker must not reach the document, so it is taken out here and its place looked up again
  // in the original strings.
  const document = Document.create({
    nodes: paragraphs.map((text) => paragraph(text.replace('|', ''))),
  });
  // Without a "|" the index is -1: the text falls back to the first paragraph and the offset to 0,
  // so editor('Hello') has its caret before the "H".
  const index = paragraphs.findIndex((text) => text.includes('|'));
  const text = document.assertTextByPath([Math.max(index, 0), 0]);
  const offset = paragraphs[index]?.indexOf('|') ?? 0;
  return Value.create({
    document,
    selection: { anchor: { key: text.key, offset }, focus: { key: text.key, offset } },
  });
}

/**
 * Draws the anchor only, which is enough for a collapsed selection. An anchor at an edge of an
 * element rather than in a text leaves the strings without a "|".
 */
function show({ document, selection }: Value): string[] {
  const { anchor } = selection;
  return document
    .getTexts()
    .map(({ key, text }) =>
      anchor.isTextPoint && key === anchor.key
        ? `${text.slice(0, anchor.offset)}|${text.slice(anchor.offset)}`
        : text,
    );
}

const bold = Mark.create('bold');
const path = [0, 0];

describe('operations', () => {
  // Each row holds the value before, the operation and the paragraphs expected after it. The empty
  // text given as the node of remove_node only fills the field, since the row cannot name the real
  // paragraph; the undo check passes only if the completed operation brings that paragraph back.
  it.each<[string, Value, Operation, string[]]>([
    [
      'text typed at the caret',
      editor('H|llo'),
      { type: 'insert_text', path, offset: 1, text: 'e' },
      ['He|llo'],
    ],
    [
      'text typed behind the caret',
      editor('|Hllo'),
      { type: 'insert_text', path, offset: 1, text: 'e' },
      ['|Hello'],
    ],
    [
      'text removed before the caret',
      editor('HelloWor|ld'),
      { type: 'remove_text', path, offset: 1, text: 'ello' },
      ['HWor|ld'],
    ],
    [
      'text removed around the caret',
      editor('Hel|loWorld'),
      { type: 'remove_text', path, offset: 1, text: 'ello' },
      ['H|World'],
    ],
    [
      'a split at the caret',
      editor('Hello|World'),
      { type: 'split_node', path, position: 5 },
      ['Hello', '|World'],
    ],
    [
      'a removed paragraph',
      editor('one', 'tw|o', 'three'),
      { type: 'remove_node', path: [1], node: Text.create() },
      ['one|', 'three'],
    ],
    [
      'the first paragraph removed',
      editor('o|ne', 'two'),
      { type: 'remove_node', path: [0], node: Text.create() },
      ['|two'],
    ],
  ])('carries the caret over %s, and back exactly', (_, before, operation, shown) => {
    // Has to come before the operation is applied, while the document still holds what will be
    // removed.
    const completed = Operation.complete(operation, before.document);
    const after = before.applyOperation(completed);
    expect(show(after)).toEqual(shown);
    const undone = after.applyOperation(Operation.invert(completed));
    // Comparing with keys is stricter than comparing content: a paragraph brought back under a new
    // key would fail, as points that refer to the old key would no longer find it.
    expect(undone.document.toJSON({ preserveKeys: true })).toEqual(
      before.document.toJSON({ preserveKeys: true }),
    );
  });

  // "ab" is bold and "cd" is not, and bold is added to all four characters. An inverse that simply
  // took bold from 0 to 4 would strip "ab" as well, so it has to touch "cd" alone.
  it('restores marks that only part of the text had', () => {
    const text = Text.create({ leaves: [{ text: 'ab', marks: ['bold'] }, 'cd'] });
    const value = Value.create({ document: { nodes: [paragraph(text)] } });
    const add = Operation.complete(
      { type: 'add_mark', path, offset: 0, length: 4, mark: bold },
      value.document,
    );
    const undone = value.applyOperation(add).applyOperation(Operation.invert(add));
    expect(undone.document.toJSON()).toEqual(value.document.toJSON());
  });

  // The pairs go forwards, backwards, into a later paragraph, from one paragraph to another and
  // into an earlier one, since taking a node out shifts the paths of the siblings behind it.
  it.each([
    [[0], [2]],
    [[2], [0]],
    [[0], [2, 0]],
    [
      [1, 0],
      [0, 1],
    ],
    [[2], [1, 0]],
  ])('moves a node from %j to %j and back', (from, to) => {
    const { document } = editor('a', 'b', 'c', 'd');
    const move: Operation = { type: 'move_node', path: from, newPath: to };
    const value = Value.create({ document }).applyOperation(move);
    // Without this, a move that did nothing would pass the round trip below.
    expect(value.document.toJSON()).not.toEqual(document.toJSON());
    expect(value.applyOperation(Operation.invert(move)).document.toJSON()).toEqual(
      document.toJSON(),
    );
  });

  // The decoration covers "ello", from 1 to 5. Removing "el" leaves it "lo" to cover, so it stays;
  // removing "ello" leaves it no characters, so it goes.
  it('drops a decoration whose text is gone', () => {
    const value = editor('Hello');
    const { key } = value.document.assertTextByPath(path);
    const decoration = Decoration.create({
      start: { key, offset: 1 },
      end: { key, offset: 5 },
      mark: 'found',
    });
    const decorated = value.set('decorations', [decoration]);
    // Both calls start from the same decorated value, so the second removal does not build on the
    // first.
    const remove = (text: string) =>
      decorated.applyOperation({ type: 'remove_text', path, offset: 1, text });
    expect(remove('el').decorations).toHaveLength(1);
    expect(remove('ello').decorations).toEqual([]);
  });
});

describe('Value', () => {
  it('writes its document only, and on request where the selection is', () => {
    const value = editor('one', 't|wo');
    expect(Object.keys(value.toJSON())).toEqual(['klass', 'document']);
    // Compares only the offset and path, so other fields of the written point are free to change.
    expect(value.toJSON({ preserveSelections: true }).selection?.anchor).toMatchObject({
      offset: 1,
      path: [1, 0],
    });
    // Going through a string proves that the output is plain JSON and needs no live objects to be
    // read back.
    const read = Value.fromJSON(JSON.parse(JSON.stringify(value.toJSON())));
    expect(read.document.toJSON()).toEqual(value.document.toJSON());
    // The selection was not written, so reading supplies one that is marked as the default.
    expect(read.selection.data).toEqual({ isDefault: true });
  });

  it("takes only the named user's and block's data from a write", () => {
    const value = Value.create({
      document: { data: { userData: { u1: { b1: { fold: true } } } } },
    });
    // This write would empty u1 and add two blocks for u2. How much of it counts depends on the
    // context passed below.
    const properties = {
      data: { userData: { u1: {}, u2: { b2: { fold: true }, b3: { fold: true } } } },
    };
    const write = (context?: string) =>
      mergeUserProperties(value, { path: [], properties, ...(context && { context }) });
    // Only u2's b2 is taken: b3 is left out although it belongs to the same user, and the empty u1
    // does not erase the stored b1.
    expect(write('userdata/u2/b2')).toEqual({
      data: { userData: { u1: { b1: { fold: true } }, u2: { b2: { fold: true } } } },
    });
    // With no context nothing under userData is taken, and the stored data stays.
    expect(write()).toEqual({ data: { userData: { u1: { b1: { fold: true } } } } });
    // Here u1's b1 is named but absent from the write, which deletes it. The emptied u1 and
    // userData go with it, leaving data as {}.
    expect(write('userdata/u1/b1')).toEqual({ data: {} });
    const unchanged = value.applyOperation({ type: 'set_node', path: [], properties: {} });
    expect(unchanged.document.data).toEqual(value.document.data);
    // The last segment is the block and all between it and the prefix is the user, so a user id
    // may contain a slash.
    expect(matchUserData('userdata/a/b/c')).toEqual({ isMatch: true, uid: 'a/b', uuids: ['c'] });
  });
});

describe('text', () => {
  it('never cuts what a user sees as one character', () => {
    // Two emoji of two UTF-16 units each with a joiner between them: five units that must be
    // stepped over at once.
    const family = '👩‍👧';
    // A flag is a pair of regional indicators, four units in all. Nothing but counting in pairs
    // shows that the border of these eight units lies at 4.
    const flags = '🇫🇷🇩🇪';
    expect(nextBreak(`${family}!`)).toBe(family.length);
    expect(nextBreak('e\u0301a')).toBe(2);
    expect(nextBreak(flags)).toBe(4);
    // Without an offset the search starts at the end of the text. An offset beyond the end, such
    // as 9 in "ab", gives the end itself, 2, rather than the break before it.
    expect([
      previousBreak(flags),
      previousBreak('ab'),
      previousBreak('ab', 1),
      previousBreak('ab', 9),
    ]).toEqual([4, 1, 0, 2]);
    expect(previousBreak(`a${family}`)).toBe(1);
  });

  it('finds words', () => {
    // Offset 5 lies between "hello" and the space and counts for what follows, so the range is the
    // space. At 11 nothing follows, and the last word is taken.
    expect([2, 5, 11].map((offset) => getWordRange('hello world', offset))).toEqual([
      [0, 5],
      [5, 6],
      [6, 11],
    ]);
    expect(getMoveWordOffset('hello world', 5)).toBe(6);
    expect(getMoveWordOffset('hello world', 6, true)).toBe(6);
    // Both kinds of line break become "\n" and the no-break space a plain one. The joiner inside
    // the family stays because it joins two emoji, while the one at the end joins nothing and
    // goes.
    expect(normalizeText('a\r\nb\rc\u00a0d\u200b👩‍👧\u200d')).toBe('a\nb\nc d👩‍👧');
    // Dropping only the zero-width space would bring the joiner next to the second emoji and fuse
    // two characters into one, so both have to go.
    expect(normalizeText('👩\u200d\u200b👧')).toBe('👩👧');
  });
});

describe('points', () => {
  /** "ab", a link "cd", a mention that is one character to the user, "ef"; then a picture; then "gh". */
  function createMixed() {
    const link = Inline.create({ type: 'link', nodes: [Text.create('cd')] });
    const mention = Inline.create({ type: 'mention', nodes: [Text.create('@')] });
    // In document order the texts are 0 "ab", 1 "cd", 2 the empty one between link and mention, 3
    // "@", 4 "ef", 5 the picture's own and 6 "gh". The expected points below use these numbers.
    const document = Document.create({
      nodes: [
        paragraph('ab', link, '', mention, 'ef'),
        Block.create({ type: 'picture', nodes: [Text.create()] }),
        paragraph('gh'),
      ],
    });
    let value = Value.create({ document });
    const controller = {
      // A getter, so that code holding the controller sees the value left by the latest operation.
      get value() {
        return value;
      },
      // A function is run with the controller as its first argument. Of the named queries only
      // isVoid can be true, and only for the mention and the picture; others get false.
      query(query: unknown, ...args: unknown[]) {
        if (typeof query === 'function') return query(controller, ...args);
        const [node] = args;
        const type = node instanceof Block || node instanceof Inline ? node.type : '';
        return query === 'isVoid' && ['mention', 'picture'].includes(type);
      },
      applyOperation(operation: Operation) {
        value = value.applyOperation(operation);
        return controller;
      },
    } as unknown as EditorController;
    const at = (index: number, offset: number) => ({
      key: document.getTexts()[index]?.key ?? '',
      offset,
    });
    // Turns generated keys into something a test can write down: text index and offset for a text
    // point, path and edge for an element, such as ['1', 'before'] for the picture.
    const name = (point: ReturnType<typeof pointAtDistance>) =>
      point.isTextPoint
        ? [document.getTexts().findIndex(({ key }) => key === point.key), point.offset]
        : [document.getPath(point.key)?.join('.'), point.edge];
    return { controller, at, name, document };
  }

  it('steps over a link, a mention and a picture, and back the same way', () => {
    const { controller, at, name } = createMixed();
    // The link's start [1, 0] is no stop, since [0, 2] is the same place to the user. The empty
    // text 2 is passed over too, and the mention takes one step, from [3, 0] to [4, 0].
    const steps = [
      [0, 0],
      [0, 1],
      [0, 2],
      [1, 1],
      [1, 2],
      [3, 0],
      [4, 0],
      [4, 1],
      [4, 2],
      ['1', 'before'],
      ['1', 'after'],
      [6, 0],
      [6, 1],
      [6, 2],
    ];
    // Shared by both walks, so the way back starts where the way forward ended.
    let { anchor: point } = Selection.create({ anchor: at(0, 0), focus: at(0, 0) });
    const walk = (distance: number, count: number) =>
      Array.from({ length: count }, () => {
        point = pointAtDistance(controller, point, distance);
        return name(point);
      });
    // Twelve steps lead to [6, 1]. Six steps back from there end at [4, 0], right behind the
    // mention.
    const forward = walk(1, 12);
    expect(forward).toEqual(steps.slice(1, 13));
    const backward = walk(-1, 6);
    expect(backward).toEqual([
      [6, 0],
      ['1', 'after'],
      ['1', 'before'],
      [4, 2],
      [4, 1],
      [4, 0],
    ]);
  });

  it("moves the user's caret out of a link's edge", () => {
    const { controller, at, name } = createMixed();
    const select = (index: number, offset: number) => {
      userSelect(
        controller,
        Selection.create({ anchor: at(index, offset), focus: at(index, offset) }),
      );
      return name(controller.value.selection.anchor);
    };
    // The link's start moves to the end of "ab" and its end to the empty text behind it, while a
    // caret between "c" and "d" stays.
    expect(select(1, 0)).toEqual([0, 2]);
    expect(select(1, 2)).toEqual([2, 0]);
    expect(select(1, 1)).toEqual([1, 1]);
  });

  // Each row gives the first two lines as text and mark, then the offset in the first line where
  // the range starts. The range ends in a third line that is empty and unmarked. In the second row
  // "b" is the only character, so the unmarked empty lines do not take its bold away.
  it.each([
    ['of the selected characters', ['a', ''], ['', 'bold'], 1, []],
    ['of bold characters between empty lines', ['', ''], ['b', 'bold'], 0, ['bold']],
    ['of lines without any characters', ['', 'bold'], ['', 'bold'], 0, ['bold']],
    ['of nothing behind the last character', ['a', 'bold'], ['', 'bold'], 1, []],
  ])('shows the marks %s', (_, first, second, offset, active) => {
    const texts = [first, second, ['', '']].map(([text = '', mark]) =>
      Text.create({ leaves: [{ text, marks: mark ? [mark] : [] }] }),
    );
    const document = Document.create({ nodes: texts.map((text) => paragraph(text)) });
    const range = Selection.create({
      anchor: { key: texts[0]?.key, offset },
      focus: { key: texts[2]?.key, offset: 0 },
    });
    expect(document.getActiveMarksAtRange(range).map(({ type }) => type)).toEqual(active);
  });

  it('cuts fragments out', () => {
    const { document } = editor('Hello', 'World');
    const [first, second] = document.getTexts();
    const range = (from: [Text | undefined, number], to: [Text | undefined, number]) =>
      Selection.create({
        anchor: { key: from[0]?.key, offset: from[1] },
        focus: { key: to[0]?.key, offset: to[1] },
      });
    const cut = (selection: Selection) =>
      document.getFragmentAtRange(selection).nodes.map((node) => node.text);
    expect(cut(range([first, 1], [first, 3]))).toEqual(['el']);
    expect(cut(range([first, 4], [second, 1]))).toEqual(['o', 'W']);
    // The same range with anchor and focus swapped has to give the same fragment in document
    // order.
    expect(cut(range([second, 1], [first, 4]))).toEqual(['o', 'W']);
  });
});
