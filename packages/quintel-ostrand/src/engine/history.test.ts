/*
 * Checks undo and redo from the outside, on a real controller with the two paragraphs 'one' and
 * 'two'. The helpers perform one user action each and flush it, so the history sees separate
 * cycles. The tests then compare the plain text of the blocks and, where it matters, the
 * selection, the data or the node keys.
 */
import { describe, expect, it } from 'vitest';
import {
  Block,
  Document,
  type EditorController,
  type Operation,
  Selection,
  Text,
  Value,
} from '../model/index.ts';
import { Controller, type ControllerOptions } from './Controller.ts';
import { createHistoryPlugin, getHistory } from './historyPlugin.ts';

const createValue = (...texts: string[]) =>
  Value.create({
    document: Document.create({
      nodes: texts.map((text) => Block.create({ nodes: [Text.create(text)] })),
    }),
  });

/**
 * The options are spread last, so a test that passes its own plug-ins replaces the list and has to
 * name the history plug-in again.
 */
function start(options: ControllerOptions = {}) {
  const controller = Controller.create({
    value: createValue('one', 'two'),
    plugins: [createHistoryPlugin()],
    ...options,
  });
  const read = () => controller.value.document.nodes.map(({ text }) => text);
  /** One user action: a batch of its own. */
  const act = (...operations: Operation[]) => {
    controller.command(() => {
      for (const operation of operations) controller.applyOperation(operation);
    });
    controller.flush();
  };
  const type = (text: string, offset: number, path = [0, 0]) =>
    act({ type: 'insert_text', path, offset, text });
  const remove = (text: string, offset: number, path = [0, 0]) =>
    act({ type: 'remove_text', path, offset, text });
  const select = (offset: number, path = [0, 0]) => {
    const { key } = controller.value.document.assertTextByPath(path);
    controller.command(
      'select',
      Selection.create({ anchor: { key, offset }, focus: { key, offset } }),
    );
    controller.flush();
  };
  const undo = () => controller.command('undo').flush();
  const redo = () => controller.command('redo').flush();
  return { controller, read, act, type, remove, select, undo, redo };
}

describe('undo', () => {
  // The four actions are flushed one by one, yet they touch one continuous place, at offsets 3, 4,
  // 4 and 4. A single undo therefore has to go from 'oneac' to 'one'.
  it('takes back a run of typing with its corrections', () => {
    const { read, type, remove, undo, redo } = start();
    type('a', 3);
    type('b', 4);
    remove('b', 4);
    type('c', 4);
    expect(read()).toEqual(['oneac', 'two']);
    undo();
    expect(read()).toEqual(['one', 'two']);
    redo();
    expect(read()).toEqual(['oneac', 'two']);
  });

  // The second letter goes to another block and the removals happen at offset 0, so nothing
  // merges: 'ea twob' needs four undos. The fifth finds no batch and leaves the text as it is.
  it('goes step by step where the user did something else', () => {
    const { read, type, remove, undo } = start();
    type('a', 3);
    type('b', 3, [1, 0]);
    remove('o', 0);
    remove('n', 0);
    const steps = Array.from({ length: 5 }, () => {
      undo();
      return read().join(' ');
    });
    expect(steps).toEqual(['nea twob', 'onea twob', 'onea two', 'one two', 'one two']);
  });

  // The text becomes 'on-e', is split into 'on-' and 'e', first as text and then as blocks, and
  // the last block moves to the front. Undo has to run in reverse, because each path counts only
  // in the document that its operation left.
  it('takes back all that one action did, and the caret with it', () => {
    const { controller, read, act, select, undo, redo } = start();
    select(2);
    act(
      { type: 'insert_text', path: [0, 0], offset: 2, text: '-' },
      { type: 'split_node', path: [0, 0], position: 3 },
      { type: 'split_node', path: [0], position: 1 },
      { type: 'move_node', path: [2], newPath: [0] },
    );
    const after = controller.value.document;
    expect(read()).toEqual(['two', 'on-', 'e']);
    undo();
    expect(read()).toEqual(['one', 'two']);
    expect(controller.value.selection.anchor).toMatchObject({ offset: 2 });
    redo();
    expect(controller.value.document.toJSON({ preserveKeys: true })).toEqual(
      after.toJSON({ preserveKeys: true }),
    );
  });

  // Deleting from offset 1 of 'one' to offset 2 of 'two!' joins 'o' and 'o!'.
  it('brings back two paragraphs that were deleted in part, still selected', () => {
    const { controller, read, type, undo, redo } = start();
    const [one, two] = controller.value.document.getTexts();
    const selection = Selection.create({
      anchor: { key: one?.key, offset: 1 },
      focus: { key: two?.key, offset: 2 },
    });
    type('!', 3, [1, 0]);
    controller.command('select', selection).flush();
    controller.command('del').flush();
    expect(read()).toEqual(['oo!']);
    undo();
    expect(read()).toEqual(['one', 'two!']);
    expect(controller.value.selection.isSameRange(selection, controller.value.document)).toBe(true);
    redo();
    expect(read()).toEqual(['oo!']);
  });

  // Moving the caret after an undo must keep the redo list, while typing empties it: the last redo
  // does nothing, and 'b' stays in front of 'one'.
  it('can be taken back until the text changes, not only the caret', () => {
    const { controller, read, type, select, undo, redo } = start();
    type('a', 3);
    undo();
    select(1);
    redo();
    expect(read()).toEqual(['onea', 'two']);
    undo();
    type('b', 0);
    redo();
    expect(read()).toEqual(['bone', 'two']);
    expect(getHistory(controller).history.redos).toEqual([]);
  });

  // Undo first merges the split block back and only then removes the 'x', where the plug-in
  // throws. The failure thus comes with half of the batch applied, and the identity check on the
  // value shows that this half is rolled back too. The failed batch is dropped, hence the second
  // undo changes nothing.
  it('leaves the text alone when it fails, and then works again', () => {
    let isBroken = false;
    const { controller, read, act, type, undo } = start({
      plugins: [
        {
          onApplyOperation: (operation, _, next) => {
            if (isBroken && operation.type === 'remove_text') throw new Error('broken plug-in');
            return next();
          },
        },
        createHistoryPlugin(),
      ],
    });
    act(
      { type: 'insert_text', path: [0, 0], offset: 0, text: 'x' },
      { type: 'split_node', path: [0], position: 0 },
    );
    isBroken = true;
    const before = controller.value;
    expect(undo).toThrow('broken plug-in');
    expect(controller.value).toBe(before);
    isBroken = false;
    undo();
    expect(read()).toEqual(['', 'xone', 'two']);
    type('y', 0, [1, 0]);
    undo();
    expect(read()).toEqual(['', 'xone', 'two']);
  });

  // Path [7, 0] doesn't exist. The next undo reaches 'a' at once, so the failed call left no empty
  // step on top.
  it('has no step for an operation that failed', () => {
    const { read, type, undo } = start();
    type('a', 3);
    expect(() => type('b', 0, [7, 0])).toThrow('could not find text');
    undo();
    expect(read()).toEqual(['one', 'two']);
  });

  // The known value is older but came from this controller, so the text stays 'oneab'. The new one
  // is foreign: it replaces the text and empties the history, and undo has nothing to do.
  it('ends at a value that the host brings, but not at one that it got from here', () => {
    const { controller, read, type, undo } = start();
    type('a', 3);
    const known = controller.value;
    type('b', 4);
    controller.followValue(known);
    expect(read()).toEqual(['oneab', 'two']);
    controller.followValue(createValue('new'));
    undo();
    expect(read()).toEqual(['new']);
  });

  // The refused insertion was recorded before the host saw it, so the abort has to put the older
  // history back; otherwise undo would try to remove a 'no' that the text didn't keep.
  it('knows nothing of a batch that the host refused', () => {
    const { read, type, undo } = start({
      onChange: ({ operations }, abort) => {
        if (operations.some((operation) => 'text' in operation && operation.text === 'no')) abort();
      },
    });
    type('a', 3);
    type('no', 4);
    expect(read()).toEqual(['onea', 'two']);
    undo();
    expect(read()).toEqual(['one', 'two']);
  });

  it("takes back a user's own setting of a block", () => {
    const { controller, act, undo } = start();
    const set = (fold: boolean) =>
      controller.withOpContext('userdata/u1/b1', () =>
        act({
          type: 'set_node',
          path: [],
          properties: { data: { userData: { u1: { b1: { fold } } } } },
        }),
      );
    set(true);
    set(false);
    undo();
    expect(controller.value.document.data).toEqual({ userData: { u1: { b1: { fold: true } } } });
    undo();
    expect(controller.value.document.data).toEqual({});
  });

  // Neither change leaves a batch, so undo returns early and both the version and the level
  // survive.
  it('skips what was done without saving, and what a plug-in repaired at the start', () => {
    const { controller, undo } = start({
      plugins: [
        {
          normalizeNode: (node, _, next) =>
            node instanceof Document && node.data.version !== 1
              ? (editor: EditorController) =>
                  editor.command('setNodeByKey', node.key, { data: { version: 1 } })
              : next(),
        },
        createHistoryPlugin(),
      ],
    });
    controller.withoutSaving(() => {
      controller.command('setNodeByPath', [0], { data: { level: 2 } });
    });
    undo();
    expect(controller.value.document.data).toEqual({ version: 1 });
    expect(controller.value.document.nodes[0]).toMatchObject({ data: { level: 2 } });
  });
});
