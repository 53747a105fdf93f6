/*
 * Checks what the controller's view shows after edits, decorations, composed text, injected data
 * and grouping, and how little of it is built again. Most tests make a controller with `start`,
 * change it through operations and compare the leaves that `read` prints. Many expectations use
 * toBe, because a node that keeps its identity is the proof that its view was taken over and not
 * rebuilt. Others record the calls that plug-ins get, which shows when and in which order blocks
 * are built. The last tests call the helpers for composed leaves, injections, selections and
 * decorations directly.
 */
import { describe, expect, it, vi } from 'vitest';
import {
  Block,
  Decoration,
  Document,
  type Element,
  Injection,
  Mark,
  Selection,
  Text,
  Value,
} from '../model/index.ts';
import { Controller, type ControllerOptions } from './Controller.ts';
import { insertComposingIntoLeaves } from './composingLeaf.ts';
import { createHots } from './hots.ts';
import { deleteInjection, setInjection } from './injectionData.ts';
import type { ChildRange, Plugin } from './Plugin.ts';
import { getChildrenDecorations, getChildrenIsSelected } from './viewInputs.ts';
import { createVirtualizeManager } from './virtualize/VirtualizeManager.ts';

const bold = Mark.create('bold');
const found = Mark.create('found');

/**
 * Makes one block with a single text for each string, so that [index, 0] is the path of the text
 * in block `index`. `textAt` looks the text up at each call, because an edit can move another
 * block to that index.
 */
function start(texts: readonly string[], options: ControllerOptions = {}) {
  const nodes = texts.map((text) => Block.create({ nodes: [Text.create(text)] }));
  const value = Value.create({ document: Document.create({ nodes }) });
  const controller = Controller.create({ ...options, value });
  const textAt = (index: number) => controller.value.document.assertTextByPath([index, 0]);
  return {
    controller,
    textAt,
    type: (index: number, text: string) =>
      controller.applyOperation({ type: 'insert_text', path: [index, 0], offset: 0, text }),
    placeCaret: (index: number, offset: number) => {
      const point = { key: textAt(index).key, offset };
      controller.applyOperation({
        type: 'set_selection',
        selection: Selection.create({ anchor: point, focus: point }),
        prevSelection: controller.value.selection,
      });
    },
    // The range ends behind the first character of block `to`. With 'd4' as the last block, only
    // 'd' gets the mark.
    decorate: (from: number, to: number) =>
      controller.setDecorations([
        Decoration.create({
          start: { key: textAt(from).key, offset: 0 },
          end: { key: textAt(to).key, offset: 1 },
          mark: found,
        }),
      ]),
  };
}

/** The leaves of each block, such as "ab|c*" for "c" with a mark. */
const read = (view: Element): string[] =>
  view.nodes.map((node) =>
    node instanceof Text
      ? node.leaves.map(({ text, marks }) => text + '*'.repeat(marks.length)).join('|')
      : read(node).join(' '),
  );

describe('the view of a document', () => {
  // Without plug-in hooks, decorations, injections or composed text, the view is the same object
  // as the document, before and after an edit.
  it('is the document, as long as nothing is added to it', () => {
    const { controller, type } = start(['one', 'two']);
    expect(controller.view).toBe(controller.value.document);
    type(0, 'x');
    expect(controller.view).toBe(controller.value.document);
  });

  it('shows composed text at the caret, and builds only its block', () => {
    const { controller, placeCaret, type } = start(['one', 'two', 'three']);
    placeCaret(1, 1);
    // The second text takes the place of the first: the view shows 'nih', not 'ninih'.
    for (const text of ['ni', 'nih']) controller.setComposing(text);
    expect(read(controller.view)).toEqual(['one', 't|nih*|wo', 'three']);
    // The block after the caret is still the document's own node, so composing did not build it.
    expect(controller.view.nodes[2]).toBe(controller.value.document.nodes[2]);
    // Two reads with no change between them have to give the same object.
    expect(controller.view).toBe(controller.view);
    controller.setComposing('');
    type(1, '日');
    expect(controller.view).toBe(controller.value.document);
  });

  it('follows edits while parts of it are decorated', () => {
    const { controller, decorate, type, textAt } = start(['a1', 'b2', 'c3', 'd4', 'e5']);
    decorate(1, 3);
    expect(read(controller.view)).toEqual(['a1', 'b2*', 'c3*', 'd*|4', 'e5']);
    // This view is kept to be compared after block 2 has moved to index 3. Neither of the two
    // edits that follow touches the block, so the object has to be the same.
    const third = controller.view.nodes[2];
    type(4, 'x');
    // The inserted text is a copy of the first one, so it needs a new key to be told apart from
    // it.
    controller.applyOperation({
      type: 'insert_node',
      path: [0],
      node: Block.create({ nodes: [textAt(0).regenerateKey()] }),
    });
    expect(read(controller.view)).toEqual(['a1', 'a1', 'b2*', 'c3*', 'd*|4', 'xe5']);
    expect(controller.view.nodes[3]).toBe(third);
    const [node] = [controller.value.document.assertNodeByPath([1])];
    controller.applyOperation({ type: 'remove_node', path: [1], node });
    // With no decorations left there is nothing to add, so no mark may linger from the earlier
    // build.
    controller.setDecorations([]);
    expect(read(controller.view)).toEqual(['a1', 'b2', 'c3', 'd4', 'xe5']);
  });

  it('asks plug-ins again only about what changed', () => {
    const asked: string[] = [];
    const plugin: Plugin = {
      decorateNode: (element) => {
        // The document is asked too, but its first child is a block and not a text, so it gets no
        // decoration.
        const [text] = element.nodes;
        asked.push(element.text);
        if (!(text instanceof Text)) return [];
        const at = (offset: number) => ({ key: text.key, offset });
        return [Decoration.create({ start: at(0), end: at(1), mark: found })];
      },
      // The document has two children here and each block has one, so just the blocks get the
      // injected data.
      injectToNode: ({ key, nodes }) =>
        nodes.length === 2 ? [] : [Injection.create({ key, data: { isInjected: true } })],
    };
    const { controller, type } = start(['one', 'two'], { plugins: [plugin] });
    expect(read(controller.view)).toEqual(['o*|ne', 't*|wo']);
    expect(controller.view.nodes[0]).toMatchObject({ data: { isInjected: true } });
    asked.length = 0;
    type(1, 'x');
    expect(read(controller.view)).toEqual(['o*|ne', 'x*|two']);
    // An edit in the second block also makes a new document, so both are asked again. The first
    // block is still the same object, and its earlier answer is used.
    expect(asked).toEqual(['onextwo', 'xtwo']);
  });

  // While a block is hot, `controller.view` stays the old document, and the block gets its new
  // content from getView with `recalculates` set.
  it('lets hot blocks render alone until the batch ends', async () => {
    vi.useFakeTimers();
    try {
      const { controller, type } = start(['one', 'two'], { enableHots: createHots });
      const before = controller.view;
      const [block] = before.nodes;
      type(0, 'x');
      await vi.advanceTimersByTimeAsync(1);
      expect(controller.hasHots()).toBe(true);
      expect(controller.view).toBe(before);
      const { node, document } = controller.getView(block as Element, before, true);
      expect(node.text).toBe('xone');
      // The node and the document that getView returns belong together: looking up the key in that
      // document finds the very same node.
      expect(document.getNode(node.key)).toBe(node);
    } finally {
      vi.useRealTimers();
    }
  });
});

describe('groups', () => {
  /** A group for each run that begins with "#". */
  const grouping: Plugin = {
    // The hook is called again for the children of a group that it has just made. Passing on when
    // `groups` is not empty ends that recursion; otherwise the same heading would open a group
    // within itself without end.
    groupNodes: ({ start, end }, { parent, groups }, _, next) => {
      const isHeading = (index: number) => parent.nodes[index]?.text.startsWith('#');
      if (groups.length > 0 || !isHeading(start)) return next();
      // Looks for the next heading or the end of the range. For 'intro', '#1', 'a', 'b', '#2' and
      // a start of 1, it stops at 4: the group takes children 1 to 3, and 4 to 5 remains.
      let until = start + 1;
      while (until < end && !isHeading(until)) until += 1;
      const range: ChildRange = { start: until, end };
      const nodes = parent.nodes.slice(start, until);
      // The key comes from the first child, so the group keeps its key when it is made again for
      // the same heading.
      const group = Block.create({ key: `${nodes[0]?.key}-group`, type: 'group', nodes });
      return { node: group, remainedRange: range };
    },
  };

  it('gather runs of children, and follow what is typed in them', () => {
    const { controller, type } = start(['intro', '#1', 'a', 'b', '#2'], { plugins: [grouping] });
    expect(read(controller.view)).toEqual(['intro', '#1 a b', '#2']);
    // Typing in 'b' leaves the outline alone, so its new view is put into the existing group.
    // Removing a block, as below, changes the list, and the groups are made anew.
    type(3, 'x');
    expect(read(controller.view)).toEqual(['intro', '#1 a xb', '#2']);
    const node = controller.value.document.assertNodeByPath([2]);
    controller.applyOperation({ type: 'remove_node', path: [2], node });
    expect(read(controller.view)).toEqual(['intro', '#1 xb', '#2']);
  });

  // Getting back the very array of the document tells callers that nothing was grouped.
  it('leave a list without groups as it is', () => {
    const { controller } = start(['a', 'b'], { plugins: [grouping] });
    const { document } = controller.value;
    expect(controller.viewTree.groupNodes({ start: 0, end: 2 }, document)).toBe(document.nodes);
  });
});

describe('views on demand', () => {
  // Records the blocks in the order in which their views are built. The document is asked as well,
  // but left out of the list.
  const decorating = (calls: string[]): Plugin => ({
    decorateNode: (element) => {
      if (element instanceof Block) calls.push(element.text);
      return [];
    },
  });

  it('are built when a block comes into sight, and the nearest others while the page is idle', () => {
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'requestIdleCallback', 'cancelIdleCallback'],
    });
    // Idle callbacks are collected here and run by hand, which lets the test choose how much time
    // each of them gets.
    const idle: IdleRequestCallback[] = [];
    vi.stubGlobal('requestIdleCallback', (callback: IdleRequestCallback) => idle.push(callback));
    vi.stubGlobal('cancelIdleCallback', () => undefined);
    try {
      const calls: string[] = [];
      const { controller } = start(['1', '2', '3', '4', '5', '6', '7'], {
        plugins: [decorating(calls)],
        enableOnDemandViewCalculation: true,
        virtualizeOptions: { invisibleCalculationDebounceTime: 10 },
      });
      // Reading the view is what starts a build. No block is in sight yet, so the plug-in is not
      // asked about any.
      void controller.view;
      expect(calls).toEqual([]);
      const keys = controller.value.document.nodes.map(({ key }) => key);
      const published: (readonly string[])[] = [];
      controller.subscribe(
        ({ visibles$ }) => visibles$,
        (visibles) => published.push(visibles),
      );
      controller.visibility.setVirtualize('visibles', keys.slice(2, 4));
      // The same keys a second time must not publish again, although the array is a new one.
      controller.visibility.setVirtualize('visibles', keys.slice(2, 4));
      expect(published).toHaveLength(1);
      expect(calls).toEqual(['3', '4']);
      vi.advanceTimersByTime(10);
      // timeRemaining gives 3, 2 and 1 before it reaches 0, so this turn has room for three
      // blocks. They come in order of their distance from the visible '3' and '4': first '2' and
      // '5', then '1'.
      let left = 3;
      const deadline = { didTimeout: false, timeRemaining: () => left-- };
      idle.shift()?.(deadline);
      expect(calls).toEqual(['3', '4', '2', '5', '1']);
      // The next turn has time enough for the two blocks that are left.
      left = 9;
      idle.shift()?.(deadline);
      expect(calls).toEqual(['3', '4', '2', '5', '1', '6', '7']);
    } finally {
      vi.unstubAllGlobals();
      vi.useRealTimers();
    }
  });

  it('show decorations that came while the block was out of sight', () => {
    const { controller, decorate } = start(['1', '2', '3'], {
      enableOnDemandViewCalculation: true,
    });
    const [first = '', , third = ''] = controller.value.document.nodes.map(({ key }) => key);
    controller.visibility.setVirtualize('visibles', [first]);
    decorate(0, 2);
    // The decoration covers all three blocks, yet those out of sight stay plain until they become
    // visible. Block '3' gets its mark below, without a new decoration.
    expect(read(controller.view)).toEqual(['1*', '2', '3']);
    controller.visibility.setVirtualize('visibles', [third]);
    expect(read(controller.view)).toEqual(['1*', '2', '3*']);
  });
});

it('builds the whole view while the whole document is in the page', () => {
  const texts = Array.from({ length: 100 }, (_, index) => `${index}`);
  const { controller, decorate } = start(texts, { enableVirtualize: createVirtualizeManager });
  // Each text from '0' to '99' gets a mark on its first character at least, so counting the marked
  // texts counts the blocks whose view was built.
  decorate(0, 99);
  const countDecorated = () => read(controller.view).filter((text) => text.includes('*')).length;
  expect(countDecorated()).toBe(controller.visibles.length);
  // Keeps one console.error call out of the test output.
  vi.spyOn(console, 'error').mockReturnValueOnce(undefined);
  controller.virtualizeManager?.stop();
  expect(countDecorated()).toBe(100);
});

it('reports what the page shows once a frame', () => {
  const frames: (() => void)[] = [];
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => frames.push(callback));
  const { controller } = start(['one']);
  for (const key of ['b', 'a', 'c']) controller.visibility.handleDomVisibleChange(key, true);
  controller.visibility.handleDomVisibleChange('b', false);
  // Four changes before the frame share one request, and the frame publishes the state after the
  // last of them: 'b' was shown and hidden again, so it is missing.
  expect(frames).toHaveLength(1);
  frames[0]?.();
  expect(controller.subject.data.domVisibles$).toEqual(['a', 'c']);
  vi.unstubAllGlobals();
});

it('shows composed text with the marks around it, and those chosen for it', () => {
  const { leaves } = Text.create({ leaves: [{ text: 'ab', marks: [bold] }, 'cd'] });
  // With null, the composed text takes its marks from the leaf around the caret; a list is used
  // instead of those.
  const compose = (offset: number, marks: readonly Mark[] | null = null) =>
    insertComposingIntoLeaves(leaves, offset, 'x', { marks }).map((leaf) =>
      [leaf.text, ...leaf.marks.map(({ type }) => type)].join(' '),
    );
  // At 0 the text takes over no mark. At 1 it splits 'ab' and is bold like both halves. At 4 it
  // stands at the end, bold only because the mark was passed in.
  expect(compose(0)).toEqual(['x ostrandComposing', 'ab bold', 'cd']);
  expect(compose(1)).toEqual(['a bold', 'x bold ostrandComposing', 'b bold', 'cd']);
  expect(compose(4, [bold])).toEqual(['ab bold', 'cd', 'x bold ostrandComposing']);
  const empty = Text.create('').leaves;
  // The composed leaf takes the place of the empty one, so no empty leaf stays beside it.
  expect(insertComposingIntoLeaves(empty, 0, 'x', { marks: null })).toHaveLength(1);
});

it('keeps the injected data that a change does not name', () => {
  const { controller } = start(['one']);
  const node = controller.value.document.assertNodeByPath([0]);
  setInjection(controller, node, { a: 1, b: 1 });
  setInjection(controller, node, { b: 2 });
  expect(controller.view.nodes[0]).toMatchObject({ data: { a: 1, b: 2 } });
  deleteInjection(controller, node, ['a', 'b']);
  // Once its last key is deleted, the injection itself is gone from the value, not left behind
  // with empty data.
  expect(controller.value.injections).toEqual([]);
});

it('tells which children a selection and a decoration cover', () => {
  const { controller, textAt } = start(['a', 'b', 'c', 'd']);
  const { document } = controller.value;
  // The anchor lies behind the focus here, so the result must not depend on the direction of the
  // selection.
  const selection = Selection.create({
    anchor: { key: textAt(2).key, offset: 1 },
    focus: { key: textAt(1).key, offset: 0 },
  });
  expect(getChildrenIsSelected(document, document, selection)).toEqual([false, true, true, false]);
  // The focus is the edge behind the document and not a point in a text, so the selection reaches
  // through the last child.
  const behind = Selection.create({
    anchor: { key: textAt(1).key, offset: 0 },
    focus: { key: document.key, edge: 'after' },
  });
  expect(getChildrenIsSelected(document, document, behind)).toEqual([false, true, true, true]);
  // A decoration runs from start to end, so the backward selection's focus becomes the start and
  // its anchor the end.
  const { anchor: end, focus } = selection;
  const decoration = Decoration.create({ start: focus, end, mark: found });
  const counts = getChildrenDecorations(document, document, [decoration]).map(
    (list) => list.length,
  );
  expect(counts).toEqual([0, 1, 1, 0]);
});
