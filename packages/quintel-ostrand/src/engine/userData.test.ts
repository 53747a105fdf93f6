/*
 * Tests how properties that belong to a user and a block are stored, overlaid and cleaned up.
 * `start` builds a controller with history and gives access to its user data, while the tests
 * compare the tree in the document's data, laid out as user, block, properties. Removal and undo
 * are followed by `flush` before the tree is read.
 */
import { describe, expect, it } from 'vitest';
import { Block, Document, type EditorController, type Node, Text, Value } from '../model/index.ts';
import { Controller, type ControllerOptions } from './Controller.ts';
import { createGroups } from './groups.ts';
import { createHistoryPlugin, undo } from './historyPlugin.ts';

/**
 * Without a uuid the block gets empty data.
 */
const paragraph = (uuid?: string, text = 'x') =>
  Block.create({ data: uuid ? { uuid } : {}, nodes: [Text.create(text)] });

/**
 * The options are spread last, so a test can replace the default `uid` or plugins.
 */
function start(nodes: Node[], options: ControllerOptions = {}) {
  const controller = Controller.create({
    value: Value.create({ document: Document.create({ nodes }) }),
    uid: 'u1',
    plugins: [createHistoryPlugin()],
    enableGroups: createGroups,
    ...options,
  });
  const { userData } = controller;
  if (!userData) throw new Error('The editor has no user data');
  const updates: string[] = [];
  userData.update$.subscribe(({ uuid }) => updates.push(uuid));
  return {
    controller,
    userData,
    updates,
    // Reads the current value on each call, as a node held from before an operation may be out of
    // date.
    at: (index: number) => controller.value.document.assertNodeByPath([index]),
    readTree: () => controller.value.document.data.userData,
    flush: () => controller.flush(),
  };
}

/**
 * Shaped as a command, so that tests can run it through `controller.command` and undo it.
 */
const remove = (controller: EditorController, path: number[]) =>
  controller.applyOperation({
    type: 'remove_node',
    path,
    node: controller.value.document.assertNodeByPath(path),
  });

describe('user data', () => {
  it('are kept for the user and the block, and leave nothing behind', () => {
    const { controller, userData, updates, at, readTree } = start([
      paragraph('b1'),
      paragraph('b2'),
    ]);
    userData.set(at(0), { fold: true, width: 5 });
    expect(readTree()).toEqual({ u1: { b1: { fold: true, width: 5 } } });
    // The block keeps its uuid; the properties went to the document.
    expect(at(0)).toMatchObject({ data: { uuid: 'b1' } });
    expect(userData.get(at(0), 'fold')).toBe(true);
    expect(updates).toEqual(['b1']);

    // `fold` is already true, so setting it again must add no operation.
    const { length } = controller.operations;
    userData.set(at(0), { fold: true });
    expect(controller.operations).toHaveLength(length);

    // A local value hides the stored one until it is deleted, after which the stored `true` shows
    // again.
    userData.setLocal(at(0), { fold: false });
    expect(userData.get(at(0), 'fold')).toBe(false);
    userData.deleteLocal(at(0), 'fold');
    expect(userData.get(at(0), 'fold')).toBe(true);
    userData.delete(at(0), ['fold', 'width']);
    // With the last property gone, the entries of the block and the user and the tree itself have
    // to go too.
    expect(controller.value.document.data).toEqual({});
  });

  it('are the block’s own without a user', () => {
    const { userData, at } = start([paragraph('b1')], { uid: '' });
    // Without a user the property lands in the block's own data, beside its uuid.
    userData.set(at(0), { fold: true });
    expect(at(0)).toMatchObject({ data: { uuid: 'b1', fold: true } });
    userData.setLocal(at(0), { fold: false });
    expect(userData.get(at(0), 'fold')).toBe(false);
  });

  it('go with a removed block, and come back with it', () => {
    const { controller, userData, at, readTree, flush } = start([paragraph('b1'), paragraph('b2')]);
    userData.set(at(0), { fold: true });
    userData.mergeUserData({ data: { userData: { u1: { b2: { a: 1 } }, u2: {} } } });
    flush();
    const all = readTree();
    controller.command(remove, [0]);
    flush();
    // The entry of b1 went with its block and no empty u2 is left, while b2 keeps its own.
    expect(readTree()).toEqual({ u1: { b2: { a: 1 } } });
    controller.command(undo);
    flush();
    // One undo has to bring back the block's data together with the block.
    expect(readTree()).toEqual(all);
  });

  it('stay with a block that another one takes the place of', () => {
    const { controller, userData, at, readTree, flush } = start([paragraph('b1'), paragraph('b2')]);
    userData.set(at(0), { fold: true });
    controller.command(remove, [0]);
    // After the removal b2 is at index 0, so b1 returns behind it under the same uuid. Both steps
    // precede the `flush`, and the data has to survive them.
    controller.applyOperation({ type: 'insert_node', path: [1], node: paragraph('b1') });
    flush();
    expect(readTree()).toEqual({ u1: { b1: { fold: true } } });
  });
});
