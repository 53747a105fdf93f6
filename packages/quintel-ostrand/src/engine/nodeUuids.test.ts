/*
 * Checks that element ids stay unique, first on the pure functions with hand-made tables, then
 * through a controller that runs the id plug-in beside the history. A counting generator stands in
 * for random ids, so each expected id also tells how many were made before it.
 */
import { expect, it } from 'vitest';
import { Block, Document, Element, Text, Value } from '../model/index.ts';
import { Controller } from './Controller.ts';
import { createHistoryPlugin, redo, undo } from './historyPlugin.ts';
import {
  createMapOperations,
  createNodeUuidPlugin,
  diffUUIDS,
  getUUIDSFromDocument,
  type UuidTable,
} from './nodeUuids.ts';

const block = (uuid?: string, nodes: Block[] = []) =>
  Block.create({
    data: uuid ? { uuid } : {},
    nodes: nodes.length > 0 ? nodes : [Text.create('x')],
  });

function createGenerator() {
  let last = 0;
  return () => {
    last += 1;
    return `new${last}`;
  };
}

it('gives inserted elements ids that no other has', () => {
  const table: UuidTable = { taken: 'k' };
  const map = createMapOperations(createGenerator(), 'uuid', () => table);
  const document = Document.create();
  const insert = (node: Block) => map({ type: 'insert_node', path: [0], node }, document).diff.adds;
  const list = block(undefined, [block(), block()]);
  // Children are completed before their parent: the two items take new1 and new2, the list new3.
  // That is why the next generated id below is new4.
  expect(insert(list).map(({ key }) => key)).toEqual([
    ...list.nodes.map(({ key }) => key),
    list.key,
  ]);
  expect(insert(block('taken'))).toMatchObject([{ uuid: 'new4' }]);
  expect(insert(block('free'))).toEqual([]);
  const removed = block('a', [block('b')]);
  // Only the removed element's own id is reported; the nested `b` is not in the diff.
  const { diff } = map({ type: 'remove_node', path: [0], node: removed }, document);
  expect(diff).toEqual({ adds: [], removes: ['a'], updates: [] });
});

it('compares tables, and finds ids that are used twice', () => {
  expect(diffUUIDS({ a: '1' }, {})).toEqual({
    adds: [],
    removes: ['a'],
    updates: [{ oldUUID: 'a', newUUID: undefined }],
  });
  expect(diffUUIDS({}, { a: '1' }).adds).toEqual([{ uuid: 'a', key: '1' }]);
  const nodes = [block('a'), block('a')];
  // The first of two equal ids in document order keeps it, and the second is listed by key.
  expect(getUUIDSFromDocument(Document.create({ nodes }), 'uuid')).toEqual({
    uuids: { a: nodes[0]?.key },
    duplications: [nodes[1]?.key],
  });
});

it('keeps the ids of a document apart through edits, undo and redo', () => {
  const controller = Controller.create({
    value: Value.create({ document: Document.create({ nodes: [block('a'), block('b')] }) }),
    plugins: [createNodeUuidPlugin({ gen: createGenerator() }), createHistoryPlugin()],
  });
  const read = () =>
    controller.value.document.nodes.map((node) => node instanceof Element && node.data.uuid);
  controller.applyOperation({ type: 'split_node', path: [0], position: 0 });
  controller.flush();
  expect(read()).toEqual(['a', 'new1', 'b']);
  const { history } = controller.getState();
  // Giving the split-off half its id happens without saving, so the split stays the only undo
  // step.
  expect(history?.history.undos).toHaveLength(1);
  controller.applyOperation({ type: 'split_node', path: [0], position: 0 });
  controller.flush();
  expect(read()).toEqual(['a', 'new2', 'new1', 'b']);
  controller.command(undo).flush();

  // New data without an id keep `a`, and the id `b`, owned by another element, is refused in
  // favour of `new1`. Both are settled while the operation is mapped, so the read comes before the
  // flush.
  controller.applyOperation({ type: 'set_node', path: [0], properties: { data: { x: 1 } } });
  controller.applyOperation({ type: 'set_node', path: [1], properties: { data: { uuid: 'b' } } });
  expect(read()).toEqual(['a', 'new1', 'b']);
  controller.flush();

  const node = controller.value.document.assertNodeByPath([2]);
  controller.applyOperation({ type: 'remove_node', path: [2], node });
  controller.flush();
  // Removal frees `b` in the table; otherwise the restored element would find its id taken and get
  // a new one.
  controller.command(undo).flush();
  expect(read()).toEqual(['a', 'new1', 'b']);
  controller.command(redo).flush();
  expect(read()).toEqual(['a', 'new1']);
});
