/*
 * Runs random editor commands at random selections on a document governed by the markup schema.
 * For each seed, twenty rounds select something, run one command and then check that the selection
 * is valid and that no node needs repair. Afterwards the end value has to survive a replay of the
 * reported operations, a JSON round trip, a pass through the serializer, and undoing and redoing
 * everything. Commands and selections are drawn from the controller's current value, so their keys
 * and paths refer to nodes that exist at that moment.
 */
import { describe, expect, it } from 'vitest';
import {
  type AnyPoint,
  Block,
  Document,
  EdgePoint,
  Element,
  Inline,
  Mark,
  type Node,
  type Operation,
  Path,
  Selection,
  Text,
  TextPoint,
  Value,
} from '../model/index.ts';
import { createBase } from '../model/serializers/index.ts';
import { markupPlugin, markupSchema, markupSerializer, showMarkup } from '../testing/markup.ts';
import { forEachSeed, type Random, timeout } from '../testing/random.ts';
import { Controller } from './Controller.ts';
import { createHistoryPlugin, getHistory } from './historyPlugin.ts';
import { createSchemaPlugin } from './schemaPlugin.ts';

const stepCount = 20;
const words = ['a', 'word', 'two words', '👩‍👧', ''];
const marks = ['bold', 'italic'].map((type) => Mark.create(type));
const serializer = createBase([markupSerializer]);

/**
 * Gives between 1 and the given number of items, so the containers built with it have at least one
 * child.
 */
const repeat = <Item>(random: Random, most: number, create: () => Item) =>
  Array.from({ length: 1 + random.below(most) }, create);

function createText(random: Random): Text {
  const text = random.pick(words);
  // About one text in three gets a mark.
  return Text.create({ leaves: [{ text, marks: random.below(3) ? [] : [random.pick(marks)] }] });
}

function createLine(random: Random, type: string): Block {
  // Every inline ends up with a text on both sides. A count of 2 gives text, inline, text, inline,
  // text.
  const nodes: Node[] = [createText(random)];
  for (let count = random.below(3); count > 0; count -= 1) {
    const isLink = random.below(2) === 0;
    nodes.push(Inline.create({ type: isLink ? 'a' : 'm', nodes: [createText(random)] }));
    nodes.push(createText(random));
  }
  return Block.create({ type, nodes });
}

function createBlock(random: Random, depth = 0): Block {
  const hold = (type: string, create: () => Node) =>
    Block.create({ type, nodes: repeat(random, 2, create) });
  const createInner = () => createBlock(random, depth + 1);
  // From depth 3 on only cases 0 to 4 can be drawn. These are pictures and lines, which hold no
  // further blocks, so the recursion ends. Cases 2, 3 and 4 have no label and fall to the
  // paragraph.
  switch (random.below(depth > 2 ? 5 : 10)) {
    case 0:
      return Block.create('picture');
    case 1:
      return createLine(random, random.pick(['h', 'code']));
    case 5:
      return hold('quote', createInner);
    case 6:
    case 7:
      return hold('list', () => hold('item', createInner));
    case 8:
      return hold('todos', () => createLine(random, 'todo'));
    case 9:
      return hold('table', () => hold('row', () => hold('cell', createInner)));
    default:
      return createLine(random, 'paragraph');
  }
}

const createDocument = (random: Random) =>
  Document.create({ nodes: repeat(random, 3, () => createBlock(random)) });

function createPoint(document: Document, random: Random): AnyPoint {
  const texts = document.getTexts();
  // Four out of five points lie in a text if there is one. The others lie at an edge of the
  // document or of an element, which also covers documents without text.
  if (texts.length > 0 && random.below(5) > 0) {
    const { key, text } = random.pick(texts);
    return new TextPoint({ key, offset: random.below(text.length + 1) });
  }
  const { key } = random.pick([
    document,
    ...document.filterDescendants((node) => node instanceof Element),
  ]);
  return new EdgePoint({ key, edge: random.pick(['before', 'after']) });
}

function createSelection(document: Document, random: Random): Selection {
  const anchor = createPoint(document, random);
  // Using the anchor again as the focus makes about half of the selections collapsed, so commands
  // meet carets as often as ranges.
  return Selection.create({
    anchor,
    focus: random.below(2) ? anchor : createPoint(document, random),
  });
}

/** The name of a command, with arguments that fit the document. */
function createCall({ document, selection }: Value, random: Random): [string, ...unknown[]] {
  const elements = document.filterDescendants((node) => node instanceof Element) as Element[];
  const element = random.pick(elements);
  const text = random.pick(document.getTexts());
  const path = document.assertPath(element.key);
  const mark = random.pick(marks);
  const keys = 'deleteCharBackward deleteCharForward deleteWordBackward deleteWordForward del';
  const carets = 'moveToStart moveToEnd moveForward moveBackward moveToStartOfNextText';
  // Wrapped in functions so that only the chosen call builds its arguments. A command that does
  // not fit the drawn nodes is replaced by "focus" or "blur", for example when an element directly
  // in the document has no outer element to be unwrapped from.
  const calls: (() => [string, ...unknown[]])[] = [
    () => [random.pick(keys.split(' '))],
    () => [random.pick(carets.split(' '))],
    () => ['insertText', random.pick(words)],
    () => ['splitBlock'],
    // To the start of the line.
    () => ['deleteBackward', (_: Block, offset: number) => offset],
    () => ['insertFragment', createDocument(random)],
    () => ['insertFragment', document.getFragmentAtRange(selection, random.below(2) === 0)],
    () => [random.pick(['addMark', 'removeMark']), mark],
    () => [
      'deleteBackwardAtRange',
      selection,
      random.below(7) - 3,
      random.pick(['offset', 'word']),
    ],
    () => ['setBlocksAtRange', selection, { type: random.pick(['paragraph', 'h']) }],
    () => ['unwrapBlock', random.pick(['quote', 'list', 'item'])],
    () => ['unwrapInlineAtRange', selection, { type: 'a' }],
    () => ['insertEmptyBlock', new EdgePoint({ key: element.key, edge: 'after' })],
    () => ['removeNodeByKey', element.key],
    () => ['setNodeByKey', element.key, { data: { level: random.below(3) } }],
    () => (path.length > 1 ? ['unwrapNodeByPath', path] : ['focus']),
    () => {
      const parent = random.pick([document, ...elements]);
      // An element cannot move into itself. For an element at [0, 1] and a parent at [0, 1, 2] the
      // common path is [0, 1], as long as the element's own, so the parent lies inside. A parent
      // at [0] shares just one step and is allowed.
      const isInside = Path.common(path, document.assertPath(parent.key)).length === path.length;
      const index = random.below(parent.nodes.length + 1);
      return isInside ? ['blur'] : ['moveNodeByKey', element.key, parent.key, index];
    },
    () => (text ? ['setTextByKey', text.key, random.pick(words)] : ['focus']),
  ];
  return random.pick(calls)();
}

const write = ({ document }: Value) => JSON.stringify(document.toJSON({ preserveKeys: true }));
const writeWithoutKeys = ({ document }: Value) => JSON.stringify(document.toJSON());

function runSeed(random: Random): void {
  const operations: Operation[] = [];
  const controller = Controller.create({
    value: Value.create({ document: createDocument(random) }),
    plugins: [createHistoryPlugin(), { ...markupPlugin, schema: createSchemaPlugin(markupSchema) }],
    onChange: (change) => operations.push(...change.operations),
  });
  // Read from the controller and not from the created document, because the schema may already
  // have repaired that one.
  const start = controller.value;
  controller.flush();
  // Drops the operations of those first repairs, since the replay begins at a value that contains
  // them. The array is emptied in place because onChange keeps adding to this same one.
  operations.length = 0;

  controller.withCommand(() => {
    for (let step = 0; step < stepCount; step += 1) {
      controller.command('select', createSelection(controller.value.document, random));
      // Taken after the selection is set, so a failure message shows exactly what the command
      // started from.
      const before = showMarkup(controller.value);
      const [name, ...args] = createCall(controller.value, random);
      try {
        const { length } = controller.value.document.text;
        const isCaret = controller.value.selection.isCollapsed;
        controller.command(name, ...args);
        // At a caret nothing is replaced, so the length has to grow by exactly that of the
        // fragment: 10 characters and 4 inserted ones make 14. A range would also lose its
        // selected text.
        if (isCaret && name === 'insertFragment') {
          const added = (args[0] as Document).text.length;
          expect(controller.value.document.text).toHaveLength(length + added);
        }
        // About a third of the rounds go on without a flush, so the checks below also cover a
        // batch that is still open.
        if (random.below(3) > 0) controller.flush();
        const { document, selection } = controller.value;
        expect(Selection.isValidSelection(document, selection)).toBe(true);
        for (const node of [document, ...document.filterDescendants(() => true)]) {
          // A node that needs no repair yields null or undefined, and both count as null here.
          expect(controller.run('normalizeNode', node) ?? null).toBe(null);
        }
      } catch (error) {
        throw new Error(`${name} in ${before} gives ${showMarkup(controller.value)}: ${error}`, {
          cause: error,
        });
      }
    }
    controller.flush();
    const end = controller.value;

    const replayed = operations.reduce(
      (value, operation) => value.applyOperation(operation),
      start,
    );
    // Keys are left out because a replayed split may give its second half another key. The undo
    // and redo checks below do compare them.
    expect(writeWithoutKeys(replayed)).toBe(writeWithoutKeys(end));
    expect(write(Value.fromJSON(end.toJSON({ preserveKeys: true })))).toBe(write(end));
    // Without normalizing, the reader cannot repair, and so hide, a difference that the serializer
    // introduced.
    const read = serializer.jsonMLToValue(serializer.valueToJsonML(end), { normalize: false });
    expect(writeWithoutKeys(read)).toBe(writeWithoutKeys(end));

    // Reads the history afresh on each turn of the loops, which end when the commands have emptied
    // the list.
    const getBatches = () => getHistory(controller).history;
    while (getBatches().undos.length > 0) controller.command('undo');
    expect(write(controller.value)).toBe(write(start));
    while (getBatches().redos.length > 0) controller.command('redo');
    expect(write(controller.value)).toBe(write(end));
  });
  controller.destroy();
}

describe('any commands at any selection', () => {
  it('keep the document valid, and can be undone, redone and replayed', { timeout }, () => {
    forEachSeed(150, runSeed);
  });
});
