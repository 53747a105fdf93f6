/*
 * Tests the smaller parts of the engine, each group on its own: flush tasks, performance marks,
 * held batches, document diffs, per-node state, the store, renderers by type and lookups in long
 * documents. Some call a function directly, while others drive a whole controller and count what
 * reaches `onChange`. The cases that depend on delays use fake timers and put the real ones back
 * in `finally`, so a failed assertion can't disturb later tests.
 */
import { describe, expect, it, vi } from 'vitest';
import { Block, Document, Text, Value } from '../model/index.ts';
import { Controller } from './Controller.ts';
import { getDirtyKeysFromElementDiff } from './dirtyKeys.ts';
import { FlushTask, resolveSupportedType, Status } from './FlushTask.ts';
import { createHots, getHotsAtRange, isExistedHot } from './hots.ts';
import { type PerfEvent, PerformanceMarks } from './PerformanceMarks.ts';
import type { RenderNodeProps } from './Plugin.ts';
import { createPendingQueue, isContinuousOp } from './pending.ts';
import { createRenderNodePlugin } from './pluginFactories.ts';
import { isShallowEqual, StateMachine } from './StateMachine.ts';

const paragraph = (text: string) => Block.create({ nodes: [Text.create(text)] });

describe('FlushTask', () => {
  it('runs once, unless it is cancelled before', async () => {
    const work = vi.fn();
    // The second `start` must not queue the work again.
    const task = FlushTask.create(work).start().start();
    const cancelled = FlushTask.create(work, { flushType: 'frametask' }).start().cancel();
    // Awaiting a resolved promise lets microtasks that were queued earlier run first, so the
    // started task is done when its status is read.
    await Promise.resolve();
    expect(work).toHaveBeenCalledTimes(1);
    expect([task.getStatus(), cancelled.getStatus()]).toEqual([Status.Done, Status.Canceled]);
  });

  it('takes the next best moment that the page offers', () => {
    // The fallback goes from idle to frame to microtask. A frame task never moves up to an idle
    // one, and an unknown name ends at the microtask even if the page offers both others.
    expect(resolveSupportedType('idletask', { idle: false, frame: true })).toBe('frametask');
    expect(resolveSupportedType('idletask', { idle: false, frame: false })).toBe('microtask');
    expect(resolveSupportedType('frametask', { idle: true, frame: false })).toBe('microtask');
    expect(resolveSupportedType('sometime', { idle: true, frame: true })).toBe('microtask');
  });
});

describe('PerformanceMarks', () => {
  it('ends a measurement where the next one began', () => {
    const now = vi.spyOn(performance, 'now');
    const events: PerfEvent[] = [];
    const marks = new PerformanceMarks((event) => events.push(event));
    // The clock gives 1000, 1010 and then 1030. The first `end` closes the older measurement at
    // 1010, where the younger one began, which makes 10; the second closes the younger at 1030,
    // which makes 20 under its subtype. The third finds nothing open and adds no event.
    now.mockReturnValueOnce(1000);
    marks.start({ type: 'input' });
    now.mockReturnValueOnce(1010);
    marks.start({ type: 'input', subtype: 'delete' });
    now.mockReturnValue(1030);
    marks.end('input');
    marks.end('input', true);
    marks.end('input');
    now.mockRestore();
    expect(events).toEqual([
      { type: 'input', duration: 10, dropped: false },
      { type: 'delete', duration: 20, dropped: true },
    ]);
  });

  it('reports nothing of what was dropped', async () => {
    const report = vi.fn();
    const marks = new PerformanceMarks(report);
    marks.start({ type: 'selection' });
    marks.drop('selection');
    marks.end('selection');
    marks.start({ type: 'selection' });
    // The second round lets a timer task pass between start and drop, so dropping has to work late
    // as well as at once.
    await new Promise((resolve) => setTimeout(resolve));
    marks.drop('selection', true);
    marks.end('selection');
    expect(report).not.toHaveBeenCalled();
  });
});

describe('held batches', () => {
  // After inserting "ab" at 0 the caret is at 2, so an insertion at 2 goes on, as does removing
  // "b" at 1. After removing "b" at 1 the caret is at 1: removing "a" at 0 is the next backspace,
  // but removing "c" at 1 deletes forward and breaks the run.
  it.each([
    ['insert_text', 'ab', 0, 'insert_text', 'c', 2, true],
    ['insert_text', 'ab', 0, 'remove_text', 'b', 1, true],
    ['remove_text', 'b', 1, 'insert_text', 'c', 1, true],
    ['remove_text', 'b', 1, 'remove_text', 'a', 0, true],
    ['remove_text', 'b', 1, 'remove_text', 'c', 1, false],
    ['insert_text', 'ab', 0, 'insert_text', 'c', 0, false],
  ] as const)(
    '%s of "%s" at %i goes on with %s of "%s" at %i: %s',
    (type, text, offset, nextType, nextText, nextOffset, isContinuous) => {
      const path = [0, 0];
      const previous = { type, path, offset, text };
      const next = { type: nextType, path, offset: nextOffset, text: nextText };
      expect(isContinuousOp(previous, next)).toBe(isContinuous);
      // The same offsets in another text never continue the run.
      expect(isContinuousOp(previous, { ...next, path: [1, 0] })).toBe(false);
    },
  );

  it('go to the host at once when typing jumps, and wait while an input method composes', async () => {
    vi.useFakeTimers();
    try {
      const onChange = vi.fn();
      const value = Value.create({
        document: Document.create({ nodes: [paragraph('a'), paragraph('b')] }),
      });
      const controller = Controller.create({ value, onChange, enableHots: createHots });
      const type = async (path: number[]) => {
        controller.command('insertTextByPath', path, 0, 'x');
        // The async variant also lets promise callbacks run, so work queued as a microtask is
        // finished before the next assertion.
        await vi.advanceTimersByTimeAsync(1);
      };
      await type([0, 0]);
      expect(onChange).toHaveBeenCalledTimes(0);
      await type([1, 0]);
      // Typing in the second paragraph doesn't continue the held edit in the first. The host gets
      // a single call, and no hot block is left.
      expect(onChange).toHaveBeenCalledTimes(1);
      expect(controller.hasHots()).toBe(false);

      await type([0, 0]);
      // The composing text is set while the new edit is still held, so the count stays at 1 until
      // the text is cleared.
      controller.setComposing('に');
      await vi.advanceTimersByTimeAsync(1);
      expect(onChange).toHaveBeenCalledTimes(1);
      controller.setComposing('');
      await vi.advanceTimersByTimeAsync(1);
      expect(onChange).toHaveBeenCalledTimes(2);
      controller.destroy();
    } finally {
      vi.useRealTimers();
    }
  });

  it('are held without rendering single blocks, too', async () => {
    vi.useFakeTimers();
    try {
      const onChange = vi.fn();
      const value = Value.create({ document: Document.create({ nodes: [paragraph('')] }) });
      const controller = Controller.create({
        value,
        onChange,
        isPendingEnable: createPendingQueue,
      });
      const typed = vi.fn();
      controller.inputData$.subscribe(typed);
      for (const letter of 'hello') {
        controller.command('insertText', letter);
        await vi.advanceTimersByTimeAsync(20);
      }
      // Five letters at steps of 20 ms let 100 ms pass without a call to the host.
      expect(onChange).not.toHaveBeenCalled();
      // The start of typing is fixed by the first letter and published again with the later ones,
      // so the offset is still 0 after the fifth.
      expect(typed).toHaveBeenLastCalledWith(expect.objectContaining({ startOffset: 0 }));
      // A split is no text edit, so it ends the hold, and the typed text reaches the host in the
      // same single call.
      controller.command('splitBlock');
      await vi.advanceTimersByTimeAsync(1);
      expect(onChange).toHaveBeenCalledTimes(1);
      expect(onChange.mock.calls[0]?.[0].value.document.text).toBe('hello');
      controller.destroy();
    } finally {
      vi.useRealTimers();
    }
  });

  it('render the blocks that a range covers', () => {
    const list = Block.create({ type: 'list', nodes: ['a', 'b', 'c'].map(paragraph) });
    const document = Document.create({ nodes: [paragraph('before'), list] });
    const { selection } = Value.create({ document });
    // The first text, "before", is skipped, so the range runs from the start of "a" to the end of
    // "b" and leaves "c" out.
    const [, a, b] = document.getTexts();
    const range = selection.moveAnchorTo(a?.key ?? '', 0).moveFocusTo(b?.key ?? '', 1);
    const paths = (ancestor: number[]) =>
      getHotsAtRange(range, document, ancestor).map(({ path }) => path);
    // The ancestor sets the level of the answer: below the root the whole list is hot, below the
    // list only its first two items.
    expect(paths([])).toEqual([[1]]);
    expect(paths([1])).toEqual([
      [1, 0],
      [1, 1],
    ]);
    // A hot block covers what lies inside it, so `1` covers [1, 0], while the sibling `1,1` does
    // not.
    expect(isExistedHot([1, 0], { '1': true })).toBe(true);
    expect(isExistedHot([1, 0], { '1,1': true })).toBe(false);
  });
});

describe('the diff of two documents', () => {
  it('names what changed, not what moved', () => {
    const [a, b, c] = ['a', 'b', 'c'].map(paragraph) as [Block, Block, Block];
    const before = Document.create({ nodes: [a, b, c] });
    const moved = before.moveNode([0], [2]);
    // All three paragraphs are still there unchanged, so only their parent is named.
    expect(getDirtyKeysFromElementDiff(moved, before)).toEqual([before.key]);
    const typed = before.replaceNode([1, 0], before.assertTextByPath([1, 0]).insertText(0, 'x'));
    // An edit in a text names the whole line from the document down to that text, parents first.
    const keys = [before, b, b.getFirstNode()].map(({ key }) => key);
    expect(getDirtyKeysFromElementDiff(typed, before)).toEqual(keys);
    expect(getDirtyKeysFromElementDiff(before, before)).toEqual([]);
  });
});

describe('the state of single nodes', () => {
  it('goes with its node, but not with a node that only moves', () => {
    const [list, moved] = [
      Block.create({ type: 'list', nodes: [paragraph('a')] }),
      paragraph('b'),
    ] as const;
    const value = Value.create({ document: Document.create({ nodes: [list, moved] }) });
    const controller = Controller.create({ value });
    const { nodeStateMachine } = controller;
    const item = list.nodes[0] as Block;
    for (const node of [item, moved]) nodeStateMachine.initializeNodeStore(node);
    // Removing and inserting the same node before one flush makes a move. Its key is noted as
    // possibly gone by the removal, but its state must survive because the node is back in the
    // document at the flush.
    controller.command('removeNodeByKey', moved.key);
    controller.command('insertNodeByPath', [], 0, moved);
    controller.command('removeNodeByKey', list.key).flush();
    // The item was never removed by itself; it goes with the list, so keys below a removed element
    // count too.
    expect(nodeStateMachine.isNodeStoreInitialized(item)).toBe(false);
    expect(nodeStateMachine.isNodeStoreInitialized(moved)).toBe(true);
  });
});

describe('the store', () => {
  it('tells listeners only of the part that they selected', () => {
    const store = new StateMachine({
      storeInitializers: [() => ({ panel: { name: 'small' }, other: 1 }), () => ({ other: 2 })],
    });
    const listener = vi.fn();
    store.subscribe(({ panel }) => panel, listener);
    // A new object with equal content is no change, so the selected parts are compared by content,
    // not by identity.
    store.setState({ panel: { name: 'small' } });
    store.setState({ other: 3 });
    expect(listener).not.toHaveBeenCalled();
    // With `true` the new state replaces the old one instead of being merged, which is why `other`
    // is gone below.
    store.setState(() => ({ panel: { name: 'large' } }), true);
    expect(listener).toHaveBeenCalledTimes(1);
    expect(store.getState()).toEqual({ panel: { name: 'large' } });
    // Both objects have one key with the value undefined, so comparing counts and values alone
    // would call them equal.
    expect(isShallowEqual({ a: undefined }, { b: undefined })).toBe(false);
  });
});

describe('renderers by type', () => {
  it('pass changed properties on and never fall back to the other plug-ins', () => {
    const { renderNode } = createRenderNodePlugin({
      paragraph: [
        (props, _, next) => next({ ...props, attributes: { id: 'changed' } }),
        ({ attributes }) => String(attributes.id),
      ],
      quote: [(_, __, next) => next()],
    });
    const render = (type: string) => {
      const props: RenderNodeProps = {
        attributes: {},
        node: Block.create(type),
        children: () => null,
        isSelected: false,
      };
      return renderNode?.(props, Controller.create(), () => 'default');
    };
    // The first paragraph renderer hands its new attributes to the second. The quote's only
    // renderer calls `next` at the end of its own list and gets null, while a type without
    // renderers reaches the outer default.
    expect(['paragraph', 'quote', 'other'].map(render)).toEqual(['changed', null, 'default']);
  });
});

describe('long lists of paragraphs', () => {
  it('find every node after edits at both ends', () => {
    let document = Document.create({
      nodes: Array.from({ length: 500 }, (_, index) => paragraph(String(index))),
    });
    const first = document;
    const keys = document.nodes.map(({ key }) => key);
    for (let count = 0; count < 100; count += 1) {
      // Each round shifts the old paragraphs by one and then removes the one at 300: number 299
      // first, then 298, down to 200. So 100 old ones are gone and the length stays 500.
      document = document.insertNode([0], paragraph('new')).removeNode([300]);
    }
    const gone = keys.filter((key) => !document.hasNode(key));
    expect(gone).toHaveLength(100);
    const places = document.nodes.map(({ key }) => document.getPath(key));
    expect(places).toEqual(places.map((_, index) => [index]));
    // The first document must still find the removed nodes at their old places, untouched by the
    // edits made since.
    expect(gone.map((key) => first.getPath(key)?.[0])).toEqual(
      gone.map((key) => keys.indexOf(key)),
    );
  });
});
