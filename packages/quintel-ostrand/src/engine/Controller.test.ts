/*
 * Drives whole controllers and checks what the host and the plug-ins get to see. start builds a
 * controller over the paragraphs "one" and "two" and collects the batches that it hands out; the
 * tests run small commands such as insert and read the texts back. An edit shows in
 * controller.value at once but reaches onChange later, so the tests of batches wait for a turn or
 * move fake timers, while those of repairs and plug-ins look right after the command.
 */
import { describe, expect, it, vi } from 'vitest';
import {
  Block,
  Document,
  type EditorController,
  type Node,
  type Operation,
  Selection,
  Text,
  Value,
} from '../model/index.ts';
import { type Change, Controller, type ControllerOptions } from './Controller.ts';
import { createHistoryPlugin } from './historyPlugin.ts';
import { createHots } from './hots.ts';
import type { Plugin } from './Plugin.ts';

const paragraph = (text: string) => Block.create({ nodes: [Text.create(text)] });
const createValue = (...texts: string[]) =>
  Value.create({ document: Document.create({ nodes: texts.map(paragraph) }) });
const read = ({ document }: Value) => document.nodes.map(({ text }) => text);

const insert = (controller: EditorController, text: string, path = [0, 0], offset = 0) =>
  controller.applyOperation({ type: 'insert_text', path, offset, text });
const remove = (controller: EditorController, path: number[]) =>
  controller.applyOperation({
    type: 'remove_node',
    path,
    node: controller.value.document.assertNodeByPath(path),
  });

/**
 * The options come last, so a test that passes its own onChange replaces the collecting one, and
 * its changes stay empty.
 */
function start(options: ControllerOptions = {}) {
  const changes: Change[] = [];
  const controller = Controller.create({
    value: createValue('one', 'two'),
    onChange: (change) => changes.push(change),
    ...options,
  });
  return { controller, changes };
}

/**
 * A timer runs after the current code and its promise callbacks, by which time the tests expect
 * the scheduled flush to be over.
 */
const nextTurn = () => new Promise((resolve) => setTimeout(resolve));

/** Replaces every "?" by a "!". */
const exclaim = (node: Node) => {
  // Null means that the node needs no repair. The returned function mends one "?" only, so a text
  // with two of them depends on being asked about again.
  if (!(node instanceof Text) || !node.text.includes('?')) return null;
  return (controller: EditorController) => {
    const path = controller.value.document.assertPath(node.key);
    const offset = node.text.indexOf('?');
    controller.applyOperation({ type: 'remove_text', path, offset, text: '?' });
    controller.applyOperation({ type: 'insert_text', path, offset, text: '!' });
  };
};

describe('a batch of changes', () => {
  it('holds the commands of one turn, in order', async () => {
    const { controller, changes } = start();
    controller.command(insert, 'a').command(insert, 'b');
    // Both go in at offset 0, so the later "b" stands before "a", while the operations below keep
    // the order of the commands.
    expect(read(controller.value)).toEqual(['baone', 'two']);
    expect(changes).toEqual([]);
    await nextTurn();
    expect(changes.map(({ operations }) => operations)).toMatchObject([
      [{ text: 'a' }, { text: 'b' }],
    ]);
    expect(changes[0]?.value).toBe(controller.value);
  });

  it('is taken back when the host aborts it', async () => {
    const { controller } = start({ onChange: (_, abort) => abort() });
    const before = controller.value;
    // The composing text makes a record without an operation. The abort must go back to before
    // this record, not just before the inserted letter.
    controller.setComposing('x');
    controller.command(insert, 'a');
    await nextTurn();
    expect(controller.value).toBe(before);
  });

  it('takes nothing back that an aborted batch before it did', async () => {
    const { controller } = start({
      onChange: ({ operations }, abort) => {
        if (operations.some((operation) => 'text' in operation && operation.text === 'bad'))
          abort();
      },
    });
    controller.command(insert, 'good ');
    await nextTurn();
    controller.command(insert, 'bad');
    await nextTurn();
    controller.command(insert, 'very ');
    await nextTurn();
    // Each flush starts a new list of records, so the abort of "bad" goes back to the value with
    // "good " in it.
    expect(read(controller.value)).toEqual(['very good one', 'two']);
  });

  it('goes to nobody once the controller is destroyed', async () => {
    const { controller, changes } = start();
    controller.command(insert, 'a');
    controller.destroy();
    await nextTurn();
    expect(changes).toEqual([]);
  });

  it('carries a selection that its document still has', async () => {
    const { controller, changes } = start();
    const { key } = controller.value.document.assertTextByPath([1, 0]);
    const point = { key, offset: 99 };
    controller.applyOperation({
      type: 'set_selection',
      selection: Selection.create({ anchor: point, focus: point }),
      prevSelection: controller.value.selection,
    });
    await nextTurn();
    // "two" has three letters, so the offset 99 has become 3 by the time the host sees it.
    expect(changes[0]?.value.selection.anchor).toMatchObject({ key, offset: 3 });
    controller.command(remove, [1]);
    await nextTurn();
    // The block that held the selection is gone now, so the selection has to have moved to a node
    // that still exists.
    expect(Selection.isValidSelection(controller.value.document, controller.value.selection)).toBe(
      true,
    );
  });

  it('calls the host once for 50 letters typed fast, and loses none when the editor closes', async () => {
    vi.useFakeTimers();
    try {
      const { controller, changes } = start({ enableHots: createHots });
      // Letters come 20 ms apart, well within the hold of 300 ms. The 50 of them take 1000 ms
      // without a call to the host, and the long pause afterwards releases them as one batch.
      for (let offset = 0; offset < 50; offset += 1) {
        controller.command(insert, 'x', [0, 0], offset);
        await vi.advanceTimersByTimeAsync(20);
      }
      expect(changes).toEqual([]);
      expect(controller.pendingType).toBe('input');
      expect(controller.getHots().map(({ path }) => path)).toEqual([[0]]);
      await vi.advanceTimersByTimeAsync(1000);
      expect(changes.map(({ operations }) => operations.length)).toEqual([50]);
      // flush hands out the held letter at once. It must come before destroy, after which nothing
      // goes to the host.
      controller.command(insert, 'y').flush().destroy();
      expect(changes).toHaveLength(2);
    } finally {
      // Has to happen after a failure too, or nextTurn in later tests would wait for a timer that
      // nobody moves.
      vi.useRealTimers();
    }
  });
});

describe('repairs', () => {
  it('follow each command', () => {
    const { controller } = start({ plugins: [{ normalizeNode: exclaim }] });
    // One command has to mend both marks, although exclaim replaces one at a time.
    controller.command(insert, 'what? why?');
    expect(read(controller.value)).toEqual(['what! why!one', 'two']);
  });

  it('and the history go on after an exception', () => {
    let isBroken = true;
    const { controller } = start({
      plugins: [
        {
          normalizeNode: (node, _, next) => {
            if (isBroken && node.text.includes('boom')) throw new Error('broken plug-in');
            return next();
          },
        },
        { normalizeNode: exclaim },
      ],
    });
    // The letters are in the document before the repair throws, so "boom" stays in the text below.
    // What must not stay is the state of the broken scope: repairs switched off, or operations
    // kept out of the history.
    expect(() => controller.command(insert, 'boom')).toThrow('broken plug-in');
    expect(() =>
      controller.withoutSaving(() => {
        throw new Error('broken command');
      }),
    ).toThrow('broken command');
    isBroken = false;
    controller.command(insert, '?', [1, 0]);
    expect(read(controller.value)).toEqual(['boomone', '!two']);
    expect(controller.opSaving).toBe(true);
  });

  it('end if they never succeed', () => {
    let count = 0;
    const { controller } = start({
      plugins: [
        {
          normalizeNode: (node) => {
            // The text of the block matches, but none of its three parts does. The repair changes
            // nothing, so the block asks for it again each time until the engine gives up.
            if (node.text !== 'endless') return null;
            return () => {
              count += 1;
            };
          },
        },
      ],
    });
    const endless = Block.create({ nodes: ['end', 'le', 'ss'].map((text) => Text.create(text)) });
    const operation: Operation = { type: 'insert_node', path: [0], node: endless };
    expect(() => controller.command(() => controller.applyOperation(operation))).toThrow(
      'could not be normalized after sufficient iterations',
    );
    // Pins the limit for a block with three children; a change to how the limit is worked out
    // shows here.
    expect(count).toBe(104);
  });
});

describe('plug-ins', () => {
  it('see an operation before the library applies it, once', () => {
    const seen: string[] = [];
    const shout: Plugin = {
      onApplyOperation: (operation, controller, next) => {
        seen.push(operation.type);
        if (operation.type !== 'insert_text') return next();
        // Tracking is off while the hook runs, so this operation does not come back to the hook,
        // and seen keeps a single entry. Without a call of next, the original one is not applied.
        return controller.applyOperation({ ...operation, text: operation.text.toUpperCase() });
      },
    };
    const { controller } = start({ plugins: [shout] });
    controller.command(insert, 'abc');
    expect(read(controller.value)).toEqual(['ABCone', 'two']);
    expect(seen).toEqual(['insert_text']);
  });

  it('see each of the siblings that are inserted at once, as do those who follow the value', () => {
    const seen: string[] = [];
    const lengths: number[] = [];
    // Has the hook for single operations but none for siblings inserted at once, which forces the
    // controller to insert them one by one.
    const spy: Plugin = {
      onBeforeApplyOperation: (operation, _, next) => {
        seen.push(operation.type);
        return next();
      },
    };
    // Inserts the same three paragraphs by either route and returns all that could differ: the
    // value after each step, the paths, and the texts after undo and redo.
    const insertThree = (plugins: Plugin[], isFollowed = false) => {
      const repair: Plugin = { normalizeNode: exclaim };
      const { controller } = start({ plugins: [createHistoryPlugin(), repair, ...plugins] });
      if (isFollowed) {
        const follow = ({ document }: Value) => lengths.push(document.nodes.length);
        // A follower of the value must get each step, so this also rules out the insertion in one
        // go.
        controller.subscribe(({ value$ }) => value$, follow);
      }
      controller.command(() => controller.insertSiblings([1], ['a', 'b?', 'c'].map(paragraph)));
      const steps = controller.operationWithValues.map(({ newValue }) => read(newValue));
      const paths = controller.operations.map((each) => 'path' in each && each.path);
      const [undone, redone] = ['undo', 'redo'].map((name) => read(controller.command(name).value));
      return { steps, paths, undone, redone };
    };
    const atOnce = insertThree([]);
    // Even the insertion in one go must leave records with the values in between, as if it had
    // been made step by step.
    expect(atOnce.steps.slice(0, 2)).toEqual([
      ['one', 'a', 'two'],
      ['one', 'a', 'b?', 'two'],
    ]);
    expect(atOnce.undone).toEqual(['one', 'two']);
    expect(atOnce.redone).toEqual(['one', 'a', 'b!', 'c', 'two']);
    expect(insertThree([spy])).toEqual(atOnce);
    expect(insertThree([], true)).toEqual(atOnce);
    expect(seen.slice(0, 3)).toEqual(['insert_node', 'insert_node', 'insert_node']);
    expect(lengths.slice(0, 3)).toEqual([3, 4, 5]);
  });

  it('answer by name, the first one first', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue(undefined);
    const calls: string[] = [];
    const call = (name: string) => () => calls.push(name);
    const { controller } = start({
      plugins: [
        {
          key: 'first',
          commands: { go: call('first'), own: { command: call('first:own') } },
          queries: { color: () => undefined, size: () => null },
        },
        {
          key: 'second',
          commands: { go: call('second') },
          queries: { color: () => 'red', size: () => 2 },
        },
      ],
    });
    // An entry that is a bare function answers to its own name, one that is an object to
    // "key:name". "toString" finds no command, though ordinary objects inherit one.
    controller.command('go').command('first:own').command('toString');
    expect(calls).toEqual(['first', 'first:own']);
    expect(warn).toHaveBeenCalledWith(expect.stringContaining('duplicated "go"'));
    // Undefined passes the question on, so the second plug-in gives the colour. Null is an answer
    // and ends the search for the size.
    expect(['color', 'size', 'toString'].map((name) => controller.query(name))).toEqual([
      'red',
      null,
      null,
    ]);
    warn.mockRestore();
  });

  it('may keep only what has no structure out of the history', () => {
    const { controller } = start();
    // Removing a node changes the structure, which later undo steps rely on, so it may not go
    // unrecorded.
    expect(() => controller.withoutSaving(() => remove(controller, [0]))).toThrow(
      'withoutSaving only support Operation[type=set_node|set_mark',
    );
  });
});
