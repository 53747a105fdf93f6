/*
 * Applies random low-level operations to a small random document and checks that the recorded
 * changes can be trusted as a full account of what happened. For each seed a controller applies
 * thirty operations while onChange gathers what it reports. The end value is then compared with a
 * replay of the gathered operations from the start, with a JSON round trip, and with the results
 * of undoing and redoing everything. Each operation is built from the controller's current value,
 * because paths and offsets drawn from an older one might no longer exist.
 */
import { describe, expect, it } from 'vitest';
import {
  Block,
  Document,
  Element,
  Inline,
  Mark,
  type Node,
  type NodePath,
  type Operation,
  Path,
  Selection,
  Text,
  Value,
} from '../model/index.ts';
import { forEachSeed, type Random, timeout } from '../testing/random.ts';
import { Controller } from './Controller.ts';
import { createHistoryPlugin, getHistory } from './historyPlugin.ts';

const stepCount = 30;

const marks = ['bold', 'italic'].map((type) => Mark.create(type));
/**
 * The emoji takes five UTF-16 units, so offsets drawn later can fall inside it. The empty string
 * gives leaves without characters.
 */
const words = ['a', 'word', 'two words', '👩‍👧', ''];

const createText = (random: Random) =>
  Text.create({
    leaves: [
      { text: random.pick(words), marks: random.below(2) ? [random.pick(marks)] : [] },
      random.pick(words),
    ],
  });

function createNode(random: Random): Node {
  // Kinds 2 and 3 both lead to a block, so about half of the nodes are blocks. Zero children is a
  // possible draw, which covers empty elements.
  const kind = random.below(4);
  const nodes = Array.from({ length: random.below(3) }, () => createText(random));
  if (kind === 0) return createText(random);
  if (kind === 1) return Inline.create({ type: 'link', nodes });
  return Block.create({ type: random.pick(['paragraph', 'quote']), nodes });
}

function listPaths(document: Document): NodePath[] {
  const paths: NodePath[] = [];
  document.forEachDescendant(({ key }) => paths.push(document.assertPath(key)));
  return paths;
}

/** Any operation that the document allows at any place. */
function createOperation({ document, selection }: Value, random: Random): Operation {
  const paths = listPaths(document);
  const texts = paths.filter((path) => document.getNodeByPath(path) instanceof Text);
  // The empty path stands for the document itself, so there is a parent to pick even when no
  // element exists.
  const parents = [[], ...paths.filter((path) => document.getNodeByPath(path) instanceof Element)];
  const createPlace = (candidates: readonly NodePath[]) => {
    const parent = random.pick(candidates);
    // The extra one allows a place behind the last child: a parent with 2 children gives index 0,
    // 1 or 2.
    return [...parent, random.below(document.assertElementByPath(parent).nodes.length + 1)];
  };
  // No case of the switch draws this directly. It is the fallback when the document has no text,
  // or when no two neighbours can be merged.
  const insertion = (): Operation => ({
    type: 'insert_node',
    path: createPlace(parents),
    node: createNode(random),
  });
  const path = random.pick(paths);
  const textPath = random.pick(texts);
  if (!path || !textPath) return insertion();

  const text = document.assertTextByPath(textPath).text;
  const offset = random.below(text.length + 1);
  // Keeps the stretch inside the text: for "word" and offset 3 the length is 0 or 1, so the end is
  // at most 4. An empty stretch is allowed.
  const length = random.below(text.length - offset + 1);
  const stretch = { path: textPath, offset, length, mark: random.pick(marks) };
  const node = document.assertNodeByPath(path);
  switch (random.below(12)) {
    case 0:
    case 1:
      return {
        type: 'insert_text',
        path: textPath,
        offset,
        text: random.pick(words),
        marks: random.below(2) ? [random.pick(marks)] : [],
      };
    case 2:
      return {
        type: 'remove_text',
        path: textPath,
        offset,
        text: text.slice(offset, offset + length),
      };
    case 3:
      return { type: 'add_mark', ...stretch };
    case 4:
      return { type: 'remove_mark', ...stretch };
    case 5:
      return { type: 'set_mark', ...stretch, properties: { data: { weight: random.below(3) } } };
    case 6:
      return { type: 'remove_node', path, node };
    case 7: {
      // A node cannot move into itself or its own descendants. The document's empty path passes
      // this filter, so a target remains.
      const outside = parents.filter(
        (each) => !Path.isEqual(path, each) && !Path.isAncestor(path, each),
      );
      return { type: 'move_node', path, newPath: createPlace(outside) };
    }
    case 8: {
      // Position 0 and the full length are both allowed, which leaves one half empty.
      const limit = node instanceof Text ? node.text.length : node.nodes.length;
      return { type: 'split_node', path, position: random.below(limit + 1) };
    }
    case 9: {
      // Only neighbours of the same class can merge, text with text or block with block. A first
      // child has no previous sibling, so its comparison with undefined fails.
      const mergeable = paths.filter((each) => {
        const previous = document.getPreviousSiblingByPath(each);
        return previous?.constructor === document.getNodeByPath(each)?.constructor;
      });
      const merged = random.pick(mergeable);
      return merged ? { type: 'merge_node', path: merged } : insertion();
    }
    case 10: {
      const parent = random.pick(parents);
      const properties = { data: { level: random.below(3) } };
      return { type: 'set_node', path: parent, properties };
    }
    default: {
      // Offset 0 exists in every text, even an empty one.
      const createPoint = () => {
        const { key } = document.assertTextByPath(random.pick(texts));
        return { key, offset: 0 };
      };
      return {
        type: 'set_selection',
        selection: Selection.create({ anchor: createPoint(), focus: createPoint() }),
        prevSelection: selection,
      };
    }
  }
}

const write = ({ document }: Value) => JSON.stringify(document.toJSON({ preserveKeys: true }));
const writeWithoutKeys = ({ document }: Value) => JSON.stringify(document.toJSON());

function runSeed(random: Random): void {
  const start = Value.create({
    document: Document.create({ nodes: Array.from({ length: 3 }, () => createNode(random)) }),
  });
  const operations: Operation[] = [];
  const controller = Controller.create({
    value: start,
    plugins: [createHistoryPlugin()],
    onChange: (change) => operations.push(...change.operations),
  });

  controller.withCommand(() => {
    for (let step = 0; step < stepCount; step += 1) {
      controller.applyOperation(createOperation(controller.value, random));
      // Flushing after about one step in three gives batches of uneven length.
      if (random.below(3) === 0) controller.flush();
    }
    controller.flush();
    const end = controller.value;
    expect(Selection.isValidSelection(end.document, end.selection)).toBe(true);

    // The replay makes its own keys for split nodes.
    const replayed = operations.reduce(
      (value, operation) => value.applyOperation(operation),
      start,
    );
    expect(writeWithoutKeys(replayed)).toBe(writeWithoutKeys(end));
    expect(write(Value.fromJSON(end.toJSON({ preserveKeys: true })))).toBe(write(end));

    const undoAll = () => {
      // This ends only if each undo shortens the list of undos.
      while (getHistory(controller).history.undos.length > 0) controller.command('undo');
    };
    undoAll();
    // Keys are compared as well: undoing has to bring back the same nodes, not just equal content.
    expect(write(controller.value)).toBe(write(start));
    while (getHistory(controller).history.redos.length > 0) controller.command('redo');
    expect(write(controller.value)).toBe(write(end));
    // A second round of undoing checks the history that the redos built up again.
    undoAll();
    expect(write(controller.value)).toBe(write(start));
  });
  controller.destroy();
}

describe('any operations at any place', () => {
  it('can be undone, redone and replayed', { timeout }, () => forEachSeed(200, runSeed));
});
